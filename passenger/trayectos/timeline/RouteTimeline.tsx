import { Image } from 'expo-image';
import { useState } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

import { timelineTrackHeight } from './timelinePlaces';
import { formatTimelineDistance, type TimelineArrival, withComma } from './timelineTexts';
import { type TimelineSource, useTimeline } from './useTimeline';
import { VehicleDot } from './VehicleDot';

interface Props extends TimelineSource {
  selectedId?: string;
  /** The vehicle that is on its way to pick up the passenger. */
  fetchingId?: string;
  onSelect: (id: string) => void;
  onClear?: () => void;
  /** It isn't known yet whether there are vehicles. */
  isAsking?: boolean;
  /** The phone is still finding out where the passenger is. */
  isLocating?: boolean;
  /** Called when the passenger's marker is pressed. */
  onLocate: () => void;
  /** How far the passenger is from `origin`, if they still have to walk there. */
  awayMeters?: number;
  /** Whether the timeline is inside another card. */
  integrated?: boolean;
  arrivals?: readonly TimelineArrival[];
  lineColor?: string;
  /** Whether the chosen vehicle shows its figures above its marker. */
  showPopover?: boolean;
  onChangeDirection?: () => void;
}

/** The largest font scale at which labels on the same row still fit next to each other. */
const LARGEST = 1.3;
const FAR_ACCESS_METERS = 80;
const DOT = 16;
/**
 * Width of the label beside the passenger's dot, in pixels. Near the right edge, it stands to the
 * left of the dot.
 */
const WORDS_WIDTH = 85;

/** The vehicles of one direction along a line: those still coming and those that have passed. */
export function RouteTimeline(props: Props) {
  const { selectedId, onSelect, onClear, arrivals = [], showPopover = true } = props;
  const { directionControlled = false, onChangeDirection, integrated = false } = props;
  const { styles, colors } = useThemed(sheet);
  const [width, setWidth] = useState(0);
  const [isListOpen, setIsListOpen] = useState(false);
  const timeline = useTimeline(props, width);
  const { group, placed, accessX, isOverlapping, hiddenCount, directionText } = timeline;
  const isSwitchable = directionControlled
    ? onChangeDirection !== undefined
    : timeline.hasOtherGroups;

  function switchDirection() {
    setIsListOpen(false);
    if (directionControlled) return onChangeDirection?.();
    timeline.showNextGroup();
    return onClear?.();
  }
  const isWaiting = !group && (props.isLocating || props.isAsking);
  const press = (id: string) => (id === selectedId && onClear ? onClear() : onSelect(id));

  function hint(): string {
    if (!props.locationReady) {
      if (props.isLocating) return 'Buscando tu ubicación…';
      return 'Activa tu ubicación para ver los vehículos en relación contigo.';
    }
    if (props.isAsking && props.units.length === 0) return 'Buscando unidades…';
    return props.units.length > 0
      ? 'Sin posiciones recientes verificables sobre un sentido del trayecto.'
      : 'Sin vehículos conectados en este momento.';
  }

  return (
    <View style={[styles.panel, isWaiting && styles.waiting, integrated && styles.integrated]}>
      <View style={styles.head}>
        <Text accessibilityRole="header" maxFontSizeMultiplier={LARGEST} style={styles.title}>
          En tu trayecto
        </Text>
        {hiddenCount > 0 && width > 0 && (
          <Text
            maxFontSizeMultiplier={LARGEST}
            style={styles.note}
          >{`+${hiddenCount} en mapa`}</Text>
        )}
        {isOverlapping && (
          <Press
            accessibilityLabel="Ver vehículos superpuestos"
            aria-expanded={isListOpen}
            hitSlop={8}
            onPress={() => setIsListOpen(!isListOpen)}
            style={styles.layers}
          >
            <Icon name="layers-outline" size={18} color={colors.blueText} />
          </Press>
        )}
        {directionText !== '' && (
          <Press
            accessibilityLabel="Cambiar sentido del trayecto"
            accessibilityValue={{ text: directionText }}
            disabled={!isSwitchable}
            disabledOpacity={1}
            hitSlop={8}
            onPress={switchDirection}
            style={styles.direction}
          >
            <Text maxFontSizeMultiplier={LARGEST} numberOfLines={1} style={styles.directionText}>
              {directionText}
            </Text>
            {isSwitchable && <Icon name="swap-horizontal" size={16} color={colors.blueText} />}
          </Press>
        )}
      </View>

      {group ? (
        <>
          <View style={styles.labels}>
            <Text maxFontSizeMultiplier={LARGEST} style={styles.note}>
              {`${withComma(formatTimelineDistance(group.beforeMeters))} antes →`}
            </Text>
            <Text maxFontSizeMultiplier={LARGEST} style={styles.note}>
              {`${withComma(formatTimelineDistance(group.afterMeters))} después →`}
            </Text>
          </View>
          <View onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)}>
            <View style={styles.passengerRow}>
              {width > 0 && (
                <Press
                  accessibilityLabel="Centrar mi ubicación"
                  hitSlop={10}
                  onPress={props.onLocate}
                  style={[
                    styles.passenger,
                    accessX > width - WORDS_WIDTH
                      ? { right: width - accessX - DOT / 2, flexDirection: 'row-reverse' }
                      : { left: accessX - DOT / 2 },
                  ]}
                >
                  <Image
                    source={require('@/assets/passenger/map/kelto-passenger-dot.png')}
                    aria-hidden
                    style={styles.dot}
                  />
                  <Text style={styles.you}>
                    {Math.max(group.accessMeters, props.awayMeters ?? 0) > FAR_ACCESS_METERS
                      ? 'Tu acceso'
                      : 'Tú'}
                  </Text>
                </Press>
              )}
            </View>
            <View style={{ height: timelineTrackHeight(placed) }}>
              <View style={[styles.line, { backgroundColor: props.lineColor ?? colors.line }]} />
              <View style={[styles.access, { left: accessX }]} />
              {width > 0 &&
                placed.map(({ v, left }) => (
                  <VehicleDot
                    key={`${group.id} ${v.id}`}
                    vehicle={v}
                    width={width}
                    layoutLeft={left}
                    selected={v.id === selectedId}
                    isFetching={v.id === props.fetchingId}
                    arrival={arrivals.find(({ id }) => id === v.id)}
                    showPopover={showPopover}
                    onSelect={() => press(v.id)}
                  />
                ))}
            </View>
          </View>
          {isOverlapping && isListOpen && (
            <View style={styles.list}>
              {group.vehicles
                .filter(({ id }) => placed.some(({ v }) => v.id === id))
                .map(({ id, code }) => (
                  <Press
                    key={id}
                    accessibilityLabel={`Ver ${code}`}
                    aria-selected={id === selectedId}
                    onPress={() => onSelect(id)}
                    style={[styles.choice, id === selectedId && styles.chosen]}
                  >
                    <Text style={styles.you}>{code}</Text>
                  </Press>
                ))}
            </View>
          )}
        </>
      ) : (
        <Text style={styles.hint}>{hint()}</Text>
      )}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  panel: {
    gap: 7,
    paddingHorizontal: 16,
    paddingVertical: 12,
    borderTopWidth: 1,
    borderTopColor: c.line,
    backgroundColor: c.surface,
  },
  // As high as with vehicles, so that nothing above jumps when they appear.
  waiting: { minHeight: 128 },
  integrated: {
    minHeight: 0,
    gap: 4,
    paddingVertical: 6,
    borderTopWidth: 0,
    backgroundColor: 'transparent',
  },
  head: { flexDirection: 'row', alignItems: 'center', gap: 9 },
  title: { ...texts.label, color: c.text },
  note: { fontFamily: fonts.medium, fontSize: 11, color: c.muted },
  layers: { padding: 4 },
  direction: {
    flex: 1,
    minWidth: 0,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'flex-end',
    gap: 5,
  },
  directionText: { flexShrink: 1, fontFamily: fonts.bold, fontSize: 12, color: c.blueText },
  labels: { flexDirection: 'row', justifyContent: 'space-between' },
  passengerRow: { height: 20 },
  passenger: {
    position: 'absolute',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    height: 20,
  },
  dot: { width: DOT, height: DOT },
  you: { fontFamily: fonts.bold, fontSize: 11, color: c.text },
  line: { position: 'absolute', left: 0, right: 0, top: 25, height: 2, borderRadius: 1 },
  access: { position: 'absolute', top: 0, bottom: 0, width: 1, backgroundColor: c.blueText },
  list: { flexDirection: 'row', flexWrap: 'wrap', gap: 7 },
  choice: {
    minHeight: 36,
    justifyContent: 'center',
    paddingHorizontal: 12,
    borderRadius: radius.pill,
    borderWidth: 1,
    borderColor: c.line,
    backgroundColor: c.surfaceAlt,
  },
  chosen: { borderColor: c.limeDark, backgroundColor: c.sky },
  hint: { ...texts.note, color: c.muted },
}));
