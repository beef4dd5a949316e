import { Image, StyleSheet, Text, View } from 'react-native';

import { fonts } from '@/core/theme/driverTheme';
import { Marker } from '@/device/map';
import { placeOf } from '@/domain/coordinates';
import type { Point } from '@/domain/geometry';

const [LIME, NAVY, BLUE, WHITE] = ['#B6F000', '#071E46', '#2563EB', '#FFFFFF'];

const LOOKS = {
  candidate: { fill: LIME, edge: BLUE, ink: NAVY, layer: 70 },
  pickup: { fill: LIME, edge: WHITE, ink: NAVY, layer: 80 },
  dropoff: { fill: NAVY, edge: WHITE, ink: WHITE, layer: 80 },
  stop: { fill: NAVY, edge: WHITE, ink: WHITE, layer: 80 },
} as const;

interface Props {
  kind: keyof typeof LOOKS;
  at: Point;
  /** Shown in the mark: a number or a few letters. */
  label?: string;
  /** Read by screen readers, and shown under the mouse. */
  title: string;
  onPress?: () => void;
}

/**
 * A place on the driver's map: where an offered passenger waits, a stop, or a request to get off.
 */
export function PlaceMark({ kind, at, label = '', title, onPress }: Props) {
  const { fill, edge, ink, layer } = LOOKS[kind];
  return (
    <Marker coordinate={placeOf(at)} anchor={MIDDLE} zIndex={layer} title={title} onPress={onPress}>
      <View style={[styles.mark, { backgroundColor: fill, borderColor: edge }]}>
        <Text style={[styles.label, { color: ink }]}>{label}</Text>
      </View>
    </Marker>
  );
}

/** The driver's own unit, which points where it is going. */
export function VehicleMark({ at, heading }: { at: Point; heading: number }) {
  return (
    <Marker
      flat
      coordinate={placeOf(at)}
      anchor={MIDDLE}
      rotation={heading}
      zIndex={100}
      title="Tu unidad"
    >
      <Image
        source={require('@/assets/vehicles/kelto-vehicle-lime.png')}
        aria-hidden
        style={styles.vehicle}
      />
    </Marker>
  );
}

const MIDDLE = { x: 0.5, y: 0.5 };

const styles = StyleSheet.create({
  mark: {
    alignItems: 'center',
    justifyContent: 'center',
    minWidth: 32,
    height: 32,
    paddingHorizontal: 5,
    borderWidth: 3,
    borderRadius: 16,
  },
  label: { fontFamily: fonts.black, fontSize: 12 },
  vehicle: { width: 58, height: 58 },
});
