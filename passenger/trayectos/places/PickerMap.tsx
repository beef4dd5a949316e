import type { RefObject } from 'react';
import { StyleSheet } from 'react-native';

import { PROVIDER_GOOGLE } from '@/device/map/types';
import type { Coordinates } from '@/domain/coordinates';
import { MapView } from '@/passenger/maps/MapView';
import type { MapMiddle } from '@/passenger/maps/useMapCamera';

const SPAN = { latitudeDelta: 0.025, longitudeDelta: 0.025 };

interface Props {
  start: Coordinates;
  /** The map puts a function here that returns the point under the pin. */
  middleRef: RefObject<MapMiddle | null>;
  onReady: () => void;
}

/** Screens load this file lazily, because it imports the map's code. */
export default function PickerMap({ start, middleRef, onReady }: Props) {
  return (
    <MapView
      provider={PROVIDER_GOOGLE}
      style={StyleSheet.absoluteFill}
      accessibilityLabel="Mapa para elegir el punto"
      initialRegion={{ ...start, ...SPAN }}
      middleRef={middleRef}
      rotateEnabled={false}
      showsUserLocation
      showsMyLocationButton={false}
      onMapReady={onReady}
    />
  );
}
