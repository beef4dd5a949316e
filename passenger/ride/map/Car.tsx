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
  /** Of the marker, in pixels from the track's beginning. */
  left: number;
  /** Of the track, in pixels and in metres. */
  width: number;
  range: number;
  /** The vehicle that has taken the ride, or the one that was asked for it. */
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
  // On its way back a vehicle is beyond the pickup and still to come: "ya pasó" would send the passenger away.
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
