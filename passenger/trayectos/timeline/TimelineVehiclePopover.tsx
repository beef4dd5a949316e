import { useMemo } from 'react';
import { Animated, Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { texts } from '@/core/ui/texts';

import { ComfortIcon } from '../tracking/ComfortIcon';
import {
  TIMELINE_LANE_HEIGHT,
  TIMELINE_MARKER_WIDTH,
  timelineBubbleGeometry,
} from './timelinePlaces';
import type { TimelineVehicle } from './timelineTexts';
import type { TimelineMetrics } from './timelineTexts';

interface Props {
  vehicle: TimelineVehicle;
  metrics: TimelineMetrics;
  /** Left edge of the marker that carries the bubble. */
  x: Animated.Value;
  /** Width of the track. */
  width: number;
  /** Whether it is the vehicle of the passenger's ride. */
  assigned?: boolean;
}

/**
 * A vehicle's figures above its marker. Screen readers skip them, since the marker's label has them
 * too.
 */
export function TimelineVehiclePopover({ vehicle, metrics, x, width, assigned = false }: Props) {
  const { styles, colors } = useThemed(sheet);
  const geometry = useMemo(() => timelineBubbleGeometry(width, TIMELINE_MARKER_WIDTH), [width]);
  if (!geometry) return null;
  const { bubbleWidth, inputRange, outputRange } = geometry;
  const translateX = x.interpolate({ inputRange, outputRange, extrapolate: 'clamp' });
  const { signedMeters } = vehicle;
  const place = signedMeters > 0 ? 'Ya pasó' : signedMeters < 0 ? 'Se acerca' : 'En tu acceso';
  return (
    <View
      pointerEvents="none"
      aria-hidden
      importantForAccessibility="no-hide-descendants"
      style={styles.place}
    >
      <View style={styles.tip} />
      <Animated.View style={[styles.bubble, { width: bubbleWidth, transform: [{ translateX }] }]}>
        <Text numberOfLines={1} style={styles.code}>
          {vehicle.code}
          {assigned && ' · Tu KELTO'}
        </Text>
        <Text numberOfLines={2} style={styles.name}>
          {vehicle.name}
        </Text>
        <Text style={[styles.figures, { color: colors[metrics.colorKey] }]}>{metrics.label}</Text>
        <View style={styles.row}>
          <Text style={styles.name}>{`${place} · ${vehicle.seats} libres`}</Text>
          <ComfortIcon comfort={vehicle.comfort} size={16} />
        </View>
      </Animated.View>
    </View>
  );
}

const TIP = 10;

const sheet = createThemedStyleSheet((c) => ({
  place: { position: 'absolute', left: 0, bottom: TIMELINE_LANE_HEIGHT + 2 },
  tip: {
    position: 'absolute',
    left: (TIMELINE_MARKER_WIDTH - TIP) / 2,
    bottom: -TIP / 2 + 1,
    width: TIP,
    height: TIP,
    transform: [{ rotate: '45deg' }],
    backgroundColor: c.surfaceRaised,
  },
  bubble: {
    gap: 1,
    padding: 9,
    borderRadius: radius.md,
    borderWidth: 1,
    borderColor: c.line,
    backgroundColor: c.surfaceRaised,
  },
  code: { ...texts.label, color: c.text },
  name: { fontFamily: fonts.medium, fontSize: 11, color: c.muted },
  figures: { fontFamily: fonts.black, fontSize: 13 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 5 },
}));
