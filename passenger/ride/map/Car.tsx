import { Image } from 'expo-image';
import { Animated, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { Press } from '@/core/ui/Press';
import {
  TIMELINE_LANE_HEIGHT,
  TIMELINE_MARKER_WIDTH,
} from '@/passenger/trayectos/timeline/timelinePlaces';
import type { TimelineVehicle } from '@/passenger/trayectos/timeline/timelineTexts';
import {
  stillToCome,
  timelineMetrics,
  timelineVehicleCode,
} from '@/passenger/trayectos/timeline/timelineTexts';
import { useSlide } from '@/passenger/trayectos/timeline/useSlide';

interface Props {
  vehicle: TimelineVehicle;
  /** The marker's distance from the start of the track, in pixels. */
  left: number;
  /** The track's width in pixels, and its range in metres. */
  width: number;
  range: number;
  /**
   * Whether this vehicle has accepted the ride or, before that, is the one it was requested from.
   */
  priority: boolean;
  assigned: boolean;
  selected: boolean;
  etaMinutes?: number;
  onPress: () => void;
}

/** A vehicle on the ride's timeline. */
export function Car(props: Props) {
  const { vehicle, left, width, range, priority, assigned, selected } = props;
  const { styles } = useThemed(sheet);
  const { signedMeters: meters, lastSeenAt, name, seats } = vehicle;
  const x = useSlide({ left, width, range, meters, lastSeenAt });
  const minutes = assigned ? props.etaMinutes : undefined;
  // The vehicle may be beyond the pickup, and come back from there. With "ya pasó", the passenger
  // might leave.
  const told = minutes === undefined ? vehicle : stillToCome(vehicle);
  const { description } = timelineMetrics(told, undefined, minutes);
  const words = [timelineVehicleCode(vehicle), name, description, `${seats} puestos libres`];
  return (
    <Animated.View
      style={[
        styles.marker,
        { zIndex: priority ? 14 : selected ? 12 : 3, transform: [{ translateX: x }] },
      ]}
    >
      <Press
        accessibilityLabel={[...(assigned ? ['Tu KELTO'] : []), ...words].join(', ')}
        aria-selected={selected}
        hitSlop={4}
        onPress={props.onPress}
        style={[styles.button, !priority && !selected && styles.other]}
      >
        <Image
          source={require('@/assets/passenger/map/kelto-vehicle-side.png')}
          aria-hidden
          contentFit="contain"
          style={styles.vehicle}
        />
        {priority && <View style={styles.bar} />}
      </Press>
    </Animated.View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  marker: { position: 'absolute', left: 0, top: 0 },
  button: {
    width: TIMELINE_MARKER_WIDTH,
    height: TIMELINE_LANE_HEIGHT,
    alignItems: 'center',
  },
  other: { opacity: 0.86 },
  vehicle: { width: TIMELINE_MARKER_WIDTH, height: 24 },
  bar: { width: 15, height: 3, marginTop: 5, borderRadius: 2, backgroundColor: c.blueText },
}));
