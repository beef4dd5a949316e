import { StyleSheet } from 'react-native';

import { PROVIDER_GOOGLE } from '@/device/map/types';
import type { Coordinates } from '@/domain/coordinates';
import { MapView } from '@/passenger/maps/MapView';

const SPAN = { latitudeDelta: 0.025, longitudeDelta: 0.025 };

interface Props {
  start: Coordinates;
  onMove: (centre: Coordinates) => void;
}

/** It brings the map along: screens load it late. */
export default function PickerMap({ start, onMove }: Props) {
  return (
    <MapView
      provider={PROVIDER_GOOGLE}
      style={StyleSheet.absoluteFill}
      accessibilityLabel="Mapa para elegir el punto"
      initialRegion={{ ...start, ...SPAN }}
      rotateEnabled={false}
      showsUserLocation
      showsMyLocationButton={false}
      onRegionChangeComplete={({ latitude, longitude }) => onMove({ latitude, longitude })}
    />
  );
}
