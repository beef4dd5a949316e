import { Image } from 'expo-image';
import { Animated, Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { Press } from '@/core/ui/Press';

import { TIMELINE_LANE_HEIGHT, TIMELINE_MARKER_WIDTH } from './timelinePlaces';
import type { TimelineVehicle } from './timelineTexts';
import { stillToCome, type TimelineArrival, timelineMetrics } from './timelineTexts';
import { TimelineVehiclePopover } from './TimelineVehiclePopover';
import { useSlide } from './useSlide';

interface Props {
  vehicle: TimelineVehicle;
  /** Width of the track. */
  width: number;
  selected: boolean;
  /** Whether it is on its way to pick up the passenger. */
  isFetching: boolean;
  onSelect: () => void;
  arrival?: TimelineArrival;
  layoutLeft?: number;
  showPopover: boolean;
}

/** A vehicle on the track. */
export function VehicleDot(props: Props) {
  const { vehicle, width, selected, isFetching, arrival, showPopover } = props;
  const { styles } = useThemed(sheet);
  const { signedMeters, lastSeenAt, code, name, seats } = vehicle;
  const target = props.layoutLeft ?? (width - TIMELINE_MARKER_WIDTH) / 2;
  const x = useSlide({ left: target, width, meters: signedMeters, lastSeenAt });

  const metrics = timelineMetrics(isFetching ? stillToCome(vehicle) : vehicle, arrival);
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
