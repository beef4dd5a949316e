import type { ReactNode } from 'react';
import { Text, View } from 'react-native';

import {
  createThemedStyleSheet,
  fonts,
  radius,
  shadow,
  useThemed,
} from '@/core/theme/passengerTheme';
import { useSame } from '@/core/tools/useSame';
import { Icon } from '@/core/ui/Icon';
import { IconButton } from '@/core/ui/IconButton';
import { texts } from '@/core/ui/texts';
import type { Coordinates } from '@/domain/coordinates';
import { guardedMap } from '@/passenger/maps/guardedMap';

import { CorridorTimeline } from './CorridorTimeline';
import { positionsText, selectedText, vehicleDetail, vehicleTitle } from './trackingTexts';
import { type RideTrackingSource, useRideTracking } from './useRideTracking';

const GuardedRideMap = guardedMap(() => import('./RideMap'));
/** The largest font scale on the map. With larger letters, the card would hide the vehicle. */
const LARGEST_OVER_MAP = 1.3;

interface Props extends RideTrackingSource {
  /** The driver's name and the code of the vehicle that the ride was requested from. */
  directedName?: string;
  directedCode?: string;
  /** Whether the passenger is walking to the meeting point. */
  walkingMotion?: boolean;
  walkPath?: readonly Coordinates[];
  /** What to do next on foot. */
  instruction?: string;
  /** Without it, the map fills the free height. */
  mapHeight?: number;
  expanded?: boolean;
  /** Shown on top of the map. */
  children?: ReactNode;
}

/** Shows where a ride's vehicles are, from the search until the passenger gets off. */
export default function RideLiveTracking(props: Props) {
  const { aboard = false, walkingMotion = false, instruction, mapHeight } = props;
  const { styles, colors } = useThemed(sheet);
  const ride = useRideTracking(props);
  const { assigned, priorityId, selected, track, arrival } = ride;
  const walkPath = useSame(props.walkPath);
  const lineColor = ride.lineColor ?? colors.green;
  const search = { ...ride, count: ride.mapUnits.length };

  return (
    <View style={[styles.view, !mapHeight && styles.tall]}>
      <View style={[styles.map, mapHeight ? { height: mapHeight } : styles.free]}>
        <View pointerEvents="none" style={styles.status}>
          <View style={styles.row}>
            <View style={styles.words}>
              <Text maxFontSizeMultiplier={LARGEST_OVER_MAP} numberOfLines={1} style={styles.title}>
                {track?.group.label || props.routeLabel || 'Trayecto en vivo'}
              </Text>
              <Text maxFontSizeMultiplier={LARGEST_OVER_MAP} numberOfLines={2} style={styles.note}>
                {positionsText(ride, search)}
              </Text>
            </View>
            {arrival !== '' && (
              <View style={styles.arrival}>
                <View style={styles.kicker}>
                  <Icon name="time-outline" size={12} color={colors.accentText} />
                  <Text maxFontSizeMultiplier={LARGEST_OVER_MAP} style={styles.kickerText}>
                    LLEGADA APROX.
                  </Text>
                </View>
                <Text
                  maxFontSizeMultiplier={LARGEST_OVER_MAP}
                  numberOfLines={2}
                  style={styles.timer}
                >
                  {arrival}
                </Text>
              </View>
            )}
          </View>
          {!!instruction && (
            <Text
              maxFontSizeMultiplier={LARGEST_OVER_MAP}
              numberOfLines={2}
              style={styles.instruction}
            >
              {instruction}
            </Text>
          )}
        </View>
        <IconButton
          icon="locate"
          label="Centrar recogida y vehículos"
          onPress={ride.recentre}
          style={styles.locate}
        />
        {props.children}
        {/* The map comes last. Otherwise, screen readers would read all its vehicles before the
            texts. */}
        <GuardedRideMap
          coveredTop={instruction ? 100 : 70}
          region={ride.region}
          command={ride.command}
          line={ride.line}
          lineColor={lineColor}
          passenger={aboard ? undefined : ride.passenger}
          walkPath={aboard ? undefined : walkPath}
          pickup={!aboard && ride.hasOwnPickup ? ride.pickup : undefined}
          isWalking={walkingMotion}
          stop={ride.stop}
          units={ride.mapUnits}
          assignedId={assigned?.id}
          priorityId={priorityId}
          selectedId={selected?.id}
          followed={ride.followed}
          onSelect={ride.select}
          onDrag={ride.letGo}
        />
      </View>
      <CorridorTimeline
        group={track?.group}
        lineColor={lineColor}
        assignedId={assigned?.id}
        priorityId={priorityId}
        selectedId={selected?.id}
        aboard={aboard}
        stopMeters={ride.stopMeters}
        etaMinutes={props.etaMinutes}
        onSelect={ride.show}
      />
      <View style={styles.vehicle}>
        <Icon name="car-sport" size={20} color={colors.blueText} />
        <View style={styles.words}>
          <Text numberOfLines={1} style={styles.title}>
            {vehicleTitle(ride, props)}
          </Text>
          <Text style={styles.note}>{vehicleDetail(ride, props)}</Text>
          {selected && selected.id !== priorityId && (
            <Text style={styles.note}>{selectedText(selected)}</Text>
          )}
        </View>
      </View>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  view: { backgroundColor: c.surface },
  tall: { flexGrow: 1 },
  map: { backgroundColor: c.surfaceAlt },
  free: { flex: 1, minHeight: 180 },
  status: {
    ...shadow,
    position: 'absolute',
    zIndex: 1,
    top: 8,
    left: 8,
    right: 8,
    gap: 4,
    paddingVertical: 7,
    paddingHorizontal: 12,
    borderRadius: radius.md,
    backgroundColor: c.surface,
  },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  words: { flex: 1, minWidth: 0, gap: 1 },
  title: { ...texts.label, color: c.text },
  note: { ...texts.note, color: c.muted },
  instruction: { ...texts.label, color: c.blueText },
  arrival: { maxWidth: 130, alignItems: 'flex-end' },
  kicker: { flexDirection: 'row', alignItems: 'center', gap: 3 },
  kickerText: { ...texts.eyebrow, letterSpacing: 0.3, color: c.accentText },
  timer: {
    fontFamily: fonts.black,
    fontSize: 15,
    fontVariant: ['tabular-nums'],
    textAlign: 'right',
    color: c.text,
  },
  locate: { position: 'absolute', zIndex: 1, right: 10, bottom: 10 },
  vehicle: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingHorizontal: 14,
    paddingVertical: 9,
    borderTopWidth: 1,
    borderTopColor: c.line,
  },
}));
