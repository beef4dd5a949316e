import { Text, View } from 'react-native';
import { useStore } from 'zustand';
import { useShallow } from 'zustand/react/shallow';

import {
  createThemedStyleSheet,
  fonts,
  radius,
  shadow,
  useThemed,
} from '@/core/theme/passengerTheme';
import { Icon } from '@/core/ui/Icon';
import { IconButton } from '@/core/ui/IconButton';
import { texts } from '@/core/ui/texts';
import { guardedMap } from '@/passenger/maps/guardedMap';

import { metersToMeetingPoint } from '../live/figures';
import type { Planner } from '../plan/planner';
import { formatWalkingDistance, walkingInstruction } from '../walk/navigation';
import { walkMinutes } from '../walk/stageTexts';
import {
  type MappedPlan,
  type MappedRide,
  plannerMap,
  type PlannerMapView,
  shownStage,
} from './plannerMap';
import { RideStatusCard } from './RideStatusCard';

const GuardedPlannerMap = guardedMap(() => import('./PlannerMap'));

interface Props {
  planner: Planner;
  /** Whether the map is shown within the steps of a request. */
  isWizard?: boolean;
}

/** Shows the trip on a map, with the most important thing to know about it. */
export function PlannerMapCard({ planner, isWizard = false }: Props) {
  const { styles, colors } = useThemed(sheet);
  const { plan, live } = useMapped(planner);
  const isLive = useStore(planner.live.store, (state) => state.isLive);
  const stage = shownStage(plan, live);
  if (!plan.destination || (stage === 'READY' && plan.step > 1)) return null;

  const view = plannerMap(plan, live);
  const status = live.ride && !view.walks && (
    <RideStatusCard
      stage={stage}
      realtimeConnected={isLive}
      onCancel={() => void planner.actions.cancelSearch()}
    />
  );
  return (
    <>
      {status}
      <View
        style={[
          styles.card,
          isWizard && plan.step === 1 && styles.preview,
          stage === 'SEARCHING' && styles.searching,
          view.walks && styles.walking,
        ]}
      >
        {view.lacksVehicle && (
          <View pointerEvents="none" style={[styles.badge, view.walks && styles.lower]}>
            <Icon name="car" size={15} color={colors.onNavy} />
            <Text style={styles.badgeText}>Esperando GPS del conductor</Text>
          </View>
        )}
        {view.walks ? (
          <WalkingOverlays view={view} live={live} onToggle={planner.live.actions.toggleWalkMap} />
        ) : (
          <View pointerEvents="none" style={styles.pill}>
            <Icon
              name={stage === 'SEARCHING' ? 'radio' : 'car-sport'}
              size={15}
              color={colors.blueText}
            />
            <Text numberOfLines={1} style={styles.pillText}>
              {view.pill}
            </Text>
          </View>
        )}
        {/* The map comes last, so that screen readers read the texts before its pins. */}
        <GuardedPlannerMap view={view} />
      </View>
    </>
  );
}

/** Selects only what the map shows, because the clocks of both stores change them every second. */
function useMapped({ store, live }: Planner): { plan: MappedPlan; live: MappedRide } {
  const plan = useStore(
    store,
    useShallow(({ stage, step, origin, destination, route, quote, params }) => ({
      stage,
      step,
      origin,
      destination,
      route,
      quote,
      params,
    })),
  );
  const ride = useStore(
    live.store,
    useShallow((state) => ({
      ride: state.ride,
      fix: state.fix,
      walk: state.walk,
      walkMapIsFree: state.walkMapIsFree,
      eta: state.eta,
      tripRoute: state.tripRoute,
    })),
  );
  return { plan, live: ride };
}

interface WalkingProps {
  view: PlannerMapView;
  live: MappedRide;
  onToggle: () => void;
}

function WalkingOverlays({ view: { isThere }, live, onToggle }: WalkingProps) {
  const { styles, colors } = useThemed(sheet);
  const { walk, eta, walkMapIsFree } = live;
  const straightMeters = metersToMeetingPoint(live);
  const next = walkingInstruction(walk.route, straightMeters, isThere);
  return (
    <>
      <View pointerEvents="none" style={[styles.instruction, isThere && styles.arrived]}>
        <Icon name={next.icon} size={26} color={isThere ? colors.green : colors.blueText} />
        <View style={styles.words}>
          <Text style={styles.eyebrow}>{isThere ? 'PUNTO KELTO' : 'NAVEGACIÓN A PIE'}</Text>
          <Text numberOfLines={2} style={styles.next}>
            {next.text}
          </Text>
          <Text style={styles.note}>
            {isThere
              ? 'Quédate aquí mientras llega tu vehículo'
              : `${formatWalkingDistance(next.meters)} hasta el siguiente paso`}
          </Text>
        </View>
      </View>
      <View style={styles.times}>
        <Time
          who="TÚ"
          text={isThere ? 'Llegaste' : `${walkMinutes(walk.route, straightMeters)} min`}
        />
        <Time who="TU KELTO" text={eta ? `${eta.minutes} min` : 'En vivo'} />
        <IconButton
          icon={walkMapIsFree ? 'navigate' : 'map-outline'}
          label={walkMapIsFree ? 'Seguir mi camino' : 'Ver todo el mapa'}
          onPress={onToggle}
        />
      </View>
    </>
  );
}

function Time({ who, text }: { who: string; text: string }) {
  const { styles } = useThemed(sheet);
  return (
    <View style={styles.words}>
      <Text style={styles.eyebrow}>{who}</Text>
      <Text style={styles.time}>{text}</Text>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: {
    height: 240,
    overflow: 'hidden',
    borderRadius: radius.xl,
    borderWidth: 1,
    borderColor: c.line,
    backgroundColor: c.surfaceAlt,
  },
  preview: { height: undefined, flexGrow: 1, flexShrink: 1, flexBasis: 220, minHeight: 195 },
  searching: { height: 300 },
  walking: { height: 420 },
  badge: {
    position: 'absolute',
    zIndex: 2,
    top: 10,
    alignSelf: 'center',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 12,
    paddingVertical: 7,
    borderRadius: radius.pill,
    backgroundColor: c.brandNavy,
  },
  lower: { top: 110 },
  badgeText: { fontFamily: fonts.bold, fontSize: 12, color: c.onNavy },
  pill: {
    ...shadow,
    position: 'absolute',
    zIndex: 1,
    bottom: 10,
    alignSelf: 'center',
    maxWidth: '92%',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 7,
    paddingHorizontal: 13,
    paddingVertical: 8,
    borderRadius: radius.pill,
    backgroundColor: c.surface,
  },
  pillText: { ...texts.label, flexShrink: 1, color: c.text },
  instruction: {
    ...shadow,
    position: 'absolute',
    zIndex: 1,
    top: 10,
    left: 10,
    right: 10,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 11,
    padding: 11,
    borderRadius: radius.lg,
    backgroundColor: c.surface,
  },
  arrived: { backgroundColor: c.successSoft },
  words: { flex: 1, minWidth: 0, gap: 1 },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  next: { ...texts.strong, color: c.text },
  note: { ...texts.note, color: c.muted },
  times: {
    ...shadow,
    position: 'absolute',
    zIndex: 1,
    left: 10,
    right: 10,
    bottom: 10,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    paddingLeft: 14,
    padding: 8,
    borderRadius: radius.lg,
    backgroundColor: c.surface,
  },
  time: { fontFamily: fonts.black, fontSize: 16, color: c.text },
}));
