import { Image } from 'expo-image';
import { useEffect, useRef, useState } from 'react';
import { Animated, Easing, Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { Press } from '@/core/ui/Press';
import { motionDuration } from '@/passenger/maps/motionRules';

import type { TimelineVehicle } from './timelineGroups';
import { TIMELINE_LANE_HEIGHT, TIMELINE_MARKER_WIDTH } from './timelinePlaces';
import { type TimelineArrival, timelineMetrics } from './timelineTexts';
import { TimelineVehiclePopover } from './TimelineVehiclePopover';

interface Props {
  vehicle: TimelineVehicle;
  /** Of the track. */
  width: number;
  selected: boolean;
  onSelect: () => void;
  arrival?: TimelineArrival;
  layoutLeft?: number;
  showPopover: boolean;
}

interface Stand {
  target: number;
  width: number;
  meters: number;
  at: number;
}

const NUDGE_MS = 250;

/** A vehicle never drives backwards: then it jumps, as it does on a track of another width. */
function slideDuration(from: Stand, to: Stand): number {
  if (from.width !== to.width || to.target < from.target) return 0;
  if (from.meters === to.meters) return NUDGE_MS;
  return motionDuration(to.at - from.at, Math.abs(to.meters - from.meters));
}

/** A vehicle on the track. */
export function VehicleDot(props: Props) {
  const { vehicle, width, selected, arrival, showPopover } = props;
  const { styles } = useThemed(sheet);
  const { signedMeters: meters, lastSeenAt, code, name, seats } = vehicle;
  const target = props.layoutLeft ?? (width - TIMELINE_MARKER_WIDTH) / 2;
  const [x] = useState(() => new Animated.Value(target));
  const stand = useRef<Stand | null>(null);

  useEffect(() => {
    const last = stand.current;
    const next = { target, width, meters, at: performance.now() };
    stand.current = next;
    const isSame = last?.target === target && last.width === width && last.meters === meters;
    if (!last || isSame) return;
    x.stopAnimation();
    const duration = slideDuration(last, next);
    if (duration === 0) return x.setValue(target);
    const slide = { toValue: target, duration, easing: Easing.linear, useNativeDriver: true };
    Animated.timing(x, slide).start();
  }, [x, target, width, meters, lastSeenAt]);
  useEffect(() => () => x.stopAnimation(), [x]);

  const metrics = timelineMetrics(vehicle, arrival);
  return (
    <Animated.View
      style={[styles.marker, selected && styles.onTop, { transform: [{ translateX: x }] }]}
    >
      {showPopover && selected && (
        <TimelineVehiclePopover vehicle={vehicle} metrics={metrics} x={x} width={width} />
      )}
      <Press
        accessibilityLabel={`${[code, name, metrics.description, seats].join(', ')} puestos`}
        aria-selected={selected}
        hitSlop={4}
        onPress={props.onSelect}
        style={styles.button}
      >
        <Image
          source={require('@/assets/passenger/map/kelto-vehicle-side.png')}
          aria-hidden
          style={styles.vehicle}
        />
        {selected && <View style={styles.bar} />}
        {code.startsWith('DEMO-') && <Text style={styles.demo}>DEMO</Text>}
      </Press>
    </Animated.View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  marker: { position: 'absolute', left: 0, top: 0, zIndex: 1 },
  onTop: { zIndex: 5 },
  button: {
    width: TIMELINE_MARKER_WIDTH,
    height: TIMELINE_LANE_HEIGHT,
    alignItems: 'center',
  },
  vehicle: { width: TIMELINE_MARKER_WIDTH, height: 24 },
  bar: { width: 22, height: 3, marginTop: 5, borderRadius: 2, backgroundColor: c.blueText },
  demo: {
    position: 'absolute',
    top: -4,
    right: 0,
    paddingHorizontal: 3,
    borderRadius: 4,
    overflow: 'hidden',
    fontFamily: fonts.bold,
    fontSize: 8,
    color: '#FFFFFF',
    backgroundColor: '#7545AA',
  },
}));
