import { StyleSheet } from 'react-native';

import { useColors } from '@/core/theme/passengerTheme';
import { PROVIDER_GOOGLE } from '@/device/map/types';
import type { Coordinates } from '@/domain/coordinates';
import { KeltoMapPin } from '@/passenger/maps/KeltoMapPin';
import { LiveVehicleMarker } from '@/passenger/maps/LiveVehicleMarker';
import { MapView } from '@/passenger/maps/MapView';
import { Marker } from '@/passenger/maps/Marker';
import { Polyline } from '@/passenger/maps/Polyline';

import type { PlannerMapView } from './plannerMap';
import { StopPin } from './StopPin';

/**
 * The parts of the map to keep free, in pixels: pins reach above their places, and texts lie on the
 * map.
 */
const COVERED = { top: 55, right: 25, bottom: 50, left: 25 };
const COVERED_ON_FOOT = { ...COVERED, top: 120, bottom: 75 };
const PIN_TIP = { x: 0.5, y: 0.9 };

/** Screens load this file lazily, because it imports the map's code. */
export default function PlannerMap({ view }: { view: PlannerMapView }) {
  const { navyLight, lime } = useColors();
  const { origin, destination, pickup, dropoff, stop, unit } = view;
  return (
    <MapView
      provider={PROVIDER_GOOGLE}
      style={StyleSheet.absoluteFill}
      accessibilityLabel="Mapa de tu ruta"
      region={view.region}
      mapPadding={view.walks ? COVERED_ON_FOOT : COVERED}
      scrollEnabled={!view.isLed}
      showsUserLocation={false}
      showsMyLocationButton={false}
      pitchEnabled={false}
    >
      <Polyline coordinates={view.path} strokeColor={navyLight} strokeWidth={6} />
      <Polyline coordinates={view.walkPath} strokeColor={lime} strokeWidth={4} />
      {origin && <Pin place={origin} title="Tu ubicación" variant="origin" walks={view.walks} />}
      {destination && <Pin place={destination} title={destination.label} variant="destination" />}
      {pickup && <Pin place={pickup} title="Tu lugar de recogida" variant="pickup" />}
      {dropoff && <Pin place={dropoff} title="Tu bajada Kelto" variant="dropoff" />}
      {stop && (
        <Marker
          markerKind="stop"
          title="Tu parada solicitada"
          coordinate={stop}
          tracksViewChanges={false}
        >
          <StopPin />
        </Marker>
      )}
      {unit && <LiveVehicleMarker key={unit.id} unit={unit} selected title="Tu Kelto" />}
    </MapView>
  );
}

interface PinProps {
  place: Coordinates;
  title: string;
  variant: 'origin' | 'destination' | 'pickup' | 'dropoff';
  /** Whether the pin moves smoothly, for a passenger on foot. */
  walks?: boolean;
}

const Pin = ({ place, title, variant, walks }: PinProps) => (
  <Marker
    markerKind="pin"
    title={title}
    coordinate={place}
    anchor={PIN_TIP}
    selected={variant === 'origin'}
    walkingMotion={walks}
    tracksViewChanges={false}
  >
    <KeltoMapPin variant={variant} />
  </Marker>
);
