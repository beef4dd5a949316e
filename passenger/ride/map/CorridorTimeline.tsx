import { Image } from 'expo-image';
import { useMemo, useState } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { Icon } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';
import type { TimelineGroup } from '@/passenger/trayectos/timeline/timelineGroups';
import {
  placeTimelineVehicles,
  TIMELINE_LANE_HEIGHT,
  timelineCenterX,
  timelineFraction,
} from '@/passenger/trayectos/timeline/timelinePlaces';
import { formatTimelineDistance, withComma } from '@/passenger/trayectos/timeline/timelineTexts';

import { Car } from './Car';
import { STOP_COLOR } from './StopPin';

interface Props {
  group?: TimelineGroup;
  lineColor: string;
  assignedId?: string;
  priorityId?: string;
  selectedId?: string;
  aboard: boolean;
  /** The distance along the path from the pickup to the passenger's stop, in metres. */
  stopMeters?: number;
  etaMinutes?: number;
  onSelect: (id: string) => void;
}

const DOT = 16;
/** The largest font scale. Larger texts on the left and right wouldn't fit beside each other. */
const LARGEST = 1.3;

/**
 * Shows the ride's path as a straight line, with its vehicles, the pickup and the passenger's stop.
 */
export function CorridorTimeline(props: Props) {
  const { group, lineColor, assignedId, priorityId, selectedId, aboard, stopMeters } = props;
  const { styles } = useThemed(sheet);
  const [width, setWidth] = useState(0);
  const { beforeMeters = 0, afterMeters = 0 } = group ?? {};

  const placed = useMemo(() => {
    if (!group) return [];
    return placeTimelineVehicles(
      group.vehicles.filter(({ id }) => !assignedId || id === assignedId),
      width,
      (meters) => timelineFraction(meters, group.beforeMeters, group.afterMeters),
      priorityId,
      selectedId,
    );
  }, [group, assignedId, width, priorityId, selectedId]);
  const centerX = (meters: number) =>
    timelineCenterX(timelineFraction(meters, beforeMeters, afterMeters), width);
  const pickupX = centerX(0);
  const hasStop = group !== undefined && stopMeters !== undefined;
  const isUnplaced = priorityId && !group?.vehicles.some(({ id }) => id === priorityId);

  return (
    <View style={styles.panel}>
      <View style={styles.head}>
        <Text accessibilityRole="header" maxFontSizeMultiplier={LARGEST} style={styles.title}>
          En tu trayecto
        </Text>
        <Text maxFontSizeMultiplier={LARGEST} style={styles.whose}>
          {assignedId ? 'Tu KELTO' : priorityId ? 'KELTO solicitado' : 'En vivo'}
        </Text>
      </View>
      {group ? (
        <>
          <View style={styles.head}>
            <Text maxFontSizeMultiplier={LARGEST} style={styles.note}>
              {`${withComma(formatTimelineDistance(beforeMeters))} antes →`}
            </Text>
            <Text maxFontSizeMultiplier={LARGEST} style={styles.note}>
              {`${withComma(formatTimelineDistance(afterMeters))} después →`}
            </Text>
          </View>
          <View onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}>
            <View style={styles.pickupRow}>
              {width > 0 && (
                <View
                  style={[
                    styles.pickup,
                    pickupX <= width / 2
                      ? { left: pickupX - DOT / 2 }
                      : { right: width - pickupX - DOT / 2, flexDirection: 'row-reverse' },
                  ]}
                >
                  <Image
                    source={require('@/assets/passenger/map/kelto-passenger-dot.png')}
                    aria-hidden
                    style={styles.dot}
                  />
                  <Text maxFontSizeMultiplier={LARGEST} style={styles.pickupText}>
                    {aboard ? 'Recogida inicial' : 'Tu recogida'}
                  </Text>
                </View>
              )}
            </View>
            <View style={styles.track}>
              <View style={[styles.line, { backgroundColor: lineColor }]} />
              <View style={[styles.access, { left: pickupX }]} />
              {hasStop && width > 0 && (
                <View style={[styles.stop, { left: centerX(stopMeters) - 1 }]}>
                  <Icon name="flag" size={14} color={STOP_COLOR} style={styles.flag} />
                </View>
              )}
              {placed.map(({ v, left }) => (
                <Car
                  key={`${group.id}:${v.id}`}
                  vehicle={v}
                  left={left}
                  width={width}
                  range={beforeMeters + afterMeters}
                  priority={v.id === priorityId}
                  assigned={v.id === assignedId}
                  selected={v.id === priorityId || v.id === selectedId}
                  etaMinutes={props.etaMinutes}
                  onPress={() => props.onSelect(v.id)}
                />
              ))}
            </View>
          </View>
          {hasStop && (
            <Text maxFontSizeMultiplier={LARGEST} style={styles.note}>
              Bandera naranja · Tu parada
            </Text>
          )}
          {isUnplaced && (
            <Text maxFontSizeMultiplier={LARGEST} style={styles.note}>
              Ubicación sobre la línea por confirmar.
            </Text>
          )}
        </>
      ) : (
        <Text style={styles.hint}>
          {`Esperando ubicación verificable del trayecto${priorityId ? ' del KELTO solicitado' : ''}…`}
        </Text>
      )}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  panel: { gap: 5, paddingHorizontal: 14, paddingVertical: 10, backgroundColor: c.surface },
  head: { flexDirection: 'row', justifyContent: 'space-between', gap: 9 },
  title: { ...texts.label, color: c.text },
  whose: { fontFamily: fonts.bold, fontSize: 12, color: c.blueText },
  note: { fontFamily: fonts.medium, fontSize: 11, color: c.muted },
  pickupRow: { height: 20 },
  pickup: {
    position: 'absolute',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    height: 20,
  },
  dot: { width: DOT, height: DOT },
  pickupText: { fontFamily: fonts.bold, fontSize: 11, color: c.text },
  track: { height: TIMELINE_LANE_HEIGHT },
  line: { position: 'absolute', left: 0, right: 0, top: 25, height: 2, borderRadius: 1 },
  access: { position: 'absolute', top: 0, bottom: 0, width: 1, backgroundColor: c.blueText },
  stop: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    width: 2,
    backgroundColor: STOP_COLOR,
  },
  flag: { position: 'absolute', left: 1, top: -2 },
  hint: { ...texts.note, color: c.muted },
}));
