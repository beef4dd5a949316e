import { useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';

import { IconButton } from '@/core/ui/IconButton';
import { Polyline } from '@/device/map';
import type { MapCommands } from '@/device/map/types';
import { pointOf } from '@/domain/coordinates';
import type { TrayectoMapProps } from '@/driver/maps/TrayectoMapModal';

import { MapFrame } from './MapFrame';
import { PlaceMark } from './PlaceMark';

/** A trayecto's line between its ends, as large as the map allows. */
export default function TrayectoMap({ region, line, origin, destination }: TrayectoMapProps) {
  const [first] = line;
  const last = line.at(-1);
  const map = useRef<MapCommands>(null);
  const [isDrawn, setDrawn] = useState(false);
  async function zoomBy(steps: number) {
    const camera = await map.current?.camera();
    if (camera) map.current?.moveCamera({ ...camera, zoom: camera.zoom + steps });
  }
  return (
    <View style={styles.page}>
      <MapFrame ref={map} initialRegion={region} onMapReady={() => setDrawn(true)}>
        <Polyline coordinates={line} strokeColor="#2563EB" strokeWidth={6} zIndex={20} />
        {first && (
          <PlaceMark
            kind="pickup"
            at={pointOf(first)}
            label={numberOf(origin) ?? 'P'}
            title={origin}
          />
        )}
        {last && (
          <PlaceMark
            kind="dropoff"
            at={pointOf(last)}
            label={numberOf(destination) ?? 'D'}
            title={destination}
          />
        )}
      </MapFrame>
      {isDrawn && (
        <View style={styles.buttons}>
          <IconButton icon="add" label="Acercar" onPress={() => void zoomBy(1)} />
          <IconButton icon="remove" label="Alejar" onPress={() => void zoomBy(-1)} />
        </View>
      )}
    </View>
  );
}

/** The number at the start of a place's name, as in "7.ª Calle". Places are often known by it. */
const numberOf = (place: string) => /^\s*(\d+)/.exec(place)?.[1];

const styles = StyleSheet.create({
  page: { flex: 1 },
  buttons: { position: 'absolute', right: 10, top: 10, gap: 6 },
});
