import { useMemo, useState } from 'react';
import { StyleSheet } from 'react-native';

import { PROVIDER_GOOGLE } from '@/device/map/types';
import type { Coordinates } from '@/domain/coordinates';
import { KeltoMapPin } from '@/passenger/maps/KeltoMapPin';
import { regionForPath } from '@/passenger/maps/mapRegions';
import { MapView } from '@/passenger/maps/MapView';
import { Marker } from '@/passenger/maps/Marker';
import { Polyline } from '@/passenger/maps/Polyline';

import { pointsOf, withMarkerPadding } from '../routeLine';
import { TrackedVehicle } from '../TrackedVehicle';
import type { ShownUnit } from '../tracking/shownUnits';
import type { TrackingChannel } from '../tracking/trackingChannel';
import type { RouteAnswer } from './useRouteDetail';

interface Props {
  stops: RouteAnswer['stops'];
  line: Coordinates[];
  color: string;
  units: readonly ShownUnit[];
  channel: TrackingChannel;
  onOpenUnit: (id: string) => void;
}

const PIN_TIP = { x: 0.5, y: 0.9 };

/** Screens load this file lazily, because it imports the map's code. */
export default function RouteMap({ stops, line, color, units, channel, onOpenUnit }: Props) {
  // Frame only the vehicles that were there at first. Later ones would move the map while the
  // passenger is using it.
  const [first] = useState(() => pointsOf(units));
  const region = useMemo(
    () => withMarkerPadding(regionForPath([...line, ...first])),
    [line, first],
  );
  return (
    <MapView
      provider={PROVIDER_GOOGLE}
      style={StyleSheet.absoluteFill}
      accessibilityLabel="Mapa del recorrido"
      initialRegion={region}
      cameraCommand={region}
      showsMyLocationButton={false}
      rotateEnabled={false}
    >
      <Polyline coordinates={line} strokeColor={color} strokeWidth={6} />
      {stops.flatMap((stop, index) =>
        pointsOf([stop]).map((place) => (
          <Marker
            key={stop.id}
            markerKind="stop"
            coordinate={place}
            title={stop.name}
            anchor={PIN_TIP}
            tracksViewChanges={false}
          >
            <KeltoMapPin variant="stop" sequence={index + 1} accentColor={color} compact />
          </Marker>
        )),
      )}
      {units.map((unit) => (
        <TrackedVehicle key={unit.id} unit={unit} channel={channel} onSelect={onOpenUnit} />
      ))}
    </MapView>
  );
}
