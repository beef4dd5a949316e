import { useMemo } from 'react';
import { StyleSheet, View } from 'react-native';

import type { Coordinates } from '@/domain/coordinates';
import { KeltoMapPin } from '@/passenger/maps/KeltoMapPin';
import { MapView } from '@/passenger/maps/MapView';
import { Marker } from '@/passenger/maps/Marker';

import { regionForPoints, safeMapRegion } from '../../places';
import { usePlan } from '../plannerContext';
import { quoteOptions } from '../quoteWays';

const PIN_TIP = { x: 0.5, y: 0.9 };

/** Close enough that the two pins of a short walk don't cover each other, with room for both. */
const widen = (span: number) => Math.max(0.004, span * 2.6);

/** Shows where the meeting point is, before the passenger has to walk there. */
export function MeetingMap({ height }: { height: number }) {
  const origin = usePlan((state) => state.origin);
  const place = usePlan((state) => quoteOptions(state).meetingPoint);
  const region = useMemo(
    () => safeMapRegion(regionForPoints([origin, place], origin, widen), origin),
    [origin, place],
  );
  if (!place) return null;
  return (
    <View style={[styles.frame, { height }]}>
      <MapView region={region} style={styles.map}>
        <Pin place={origin} title="Tu ubicación" variant="origin" />
        <Pin place={place} title="Punto de encuentro" variant="pickup" />
      </MapView>
    </View>
  );
}

interface PinProps {
  place: Coordinates;
  title: string;
  variant: 'origin' | 'pickup';
}

const Pin = ({ place, title, variant }: PinProps) => (
  <Marker
    markerKind="stop"
    coordinate={place}
    anchor={PIN_TIP}
    title={title}
    tracksViewChanges={false}
  >
    <KeltoMapPin variant={variant} compact />
  </Marker>
);

const styles = StyleSheet.create({
  frame: { overflow: 'hidden', borderRadius: 14 },
  map: { flex: 1 },
});
