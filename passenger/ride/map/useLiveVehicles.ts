import { useMemo, useState } from 'react';
import { shallow } from 'zustand/shallow';

import { read } from '@/core/api/read';
import { serviceNow } from '@/core/api/serviceTime';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { keepLast } from '@/core/tools/keepLast';
import { type Coordinates, pointQuery } from '@/domain/coordinates';
import type { NearbyFlows } from '@/passenger/maps/answers';
import { decodeRoutePolyline } from '@/passenger/maps/routePolylines';
import type { TimelineGroup } from '@/passenger/trayectos/timeline/timelineGroups';
import type { ShownUnit } from '@/passenger/trayectos/tracking/shownUnits';

import { type AssignedLiveUnit, newestAssigned, rideLiveGroups, rideLiveUnits } from './liveUnits';
import { type ConfirmedRoute, waitingTrack, type WaitingTrack } from './waitingTrack';

export interface LiveVehiclesSource {
  /** The id of a demo ride is 'demo-local-only' or begins with 'demo-request-'. */
  requestId: string;
  routeId?: string;
  /** The zone towards which the ride goes along its trayecto. */
  targetZoneId?: string;
  assigned?: AssignedLiveUnit | null;
  /** The vehicle that the ride was requested from, if it was a particular one. */
  directedId?: string;
  /** The vehicles of a demo ride. */
  simulation?: Pick<NearbyFlows, 'units'>;
  simulationAuthorized?: boolean;
  routeLabel?: string;
  aboard?: boolean;
}

/** The vehicles around a ride's pickup, and the path on which they run. */
export function useLiveVehicles(source: LiveVehiclesSource, pickup: Coordinates, now: number) {
  const { requestId, routeId, targetZoneId, directedId, aboard = false } = source;
  const isDemo = requestId === 'demo-local-only' || requestId.startsWith('demo-request-');
  const simulation = isDemo && source.simulationAuthorized === true ? source.simulation : undefined;
  const flows = useScreenQuery({
    queryKey: ['kelto', 'ride-live-flows', requestId, pickup.latitude, pickup.longitude],
    queryFn: () =>
      read<NearbyFlows | null>(`/client/kelto/flows?${pointQuery(pickup)}`, { retry: false }),
    enabled: !isDemo,
    retry: false,
    staleTime: 2500,
    refetchInterval: 5000,
  });
  const answer: NearbyFlows | null | undefined = simulation ?? (isDemo ? undefined : flows.data);

  const [memory] = useState(createMemory);
  const assigned = memory.newest(source.assigned, now) ?? source.assigned ?? undefined;
  const units = memory.unchanged(rideLiveUnits(answer, assigned, routeId, now));
  const priorityId = assigned?.id ?? directedId;
  const groups = useMemo(
    // No need to update the groups as time passes: vehicles whose position is too old disappear
    // from `units`.
    () => {
      // Until a vehicle has accepted the ride, ignore those of the other direction. Otherwise, the
      // map could show a path that the passenger hasn't requested. Even the vehicle of a reserved
      // ride may still have to turn.
      const isOpen = assigned?.id === undefined && targetZoneId !== undefined;
      const coming = isOpen ? units.filter((unit) => unit.targetZoneId === targetZoneId) : units;
      return rideLiveGroups(pickup, coming, serviceNow(), assigned?.id);
    },
    [pickup, units, assigned?.id, targetZoneId],
  );
  const confirmed = useConfirmedRoute(assigned, source.routeLabel);
  const subject = `${requestId} ${priorityId}`;
  const track = memory.track(subject, groups, units, priorityId, aboard, pickup, confirmed);

  const { compatibleRoute } = answer ?? {};
  const priority = units.find(({ id }) => id === priorityId);
  return {
    assigned,
    units,
    priorityId,
    priority,
    isOtherWay:
      !assigned && Boolean(priority && targetZoneId && priority.targetZoneId !== targetZoneId),
    track,
    ownRoute: compatibleRoute?.id === routeId ? compatibleRoute : undefined,
    isSimulated: simulation !== undefined,
    // Without a connection, the query is paused instead of failing, and its last vehicles are too
    // old to show.
    isFailing: !isDemo && (flows.isError || flows.isPaused),
    isAnswered: Boolean(answer),
  };
}

/** Keeps the results of the last render for the next one. */
function createMemory() {
  let held: AssignedLiveUnit | null = null;
  let units: readonly ShownUnit[] = [];
  let last: { subject: string; track: WaitingTrack | null } | null = null;

  return {
    newest(next: AssignedLiveUnit | null | undefined, now: number) {
      held = newestAssigned(held, next, now);
      return held;
    },
    /**
     * The clock creates a new list every second. Reuse the vehicles that haven't changed, so that
     * they aren't rendered again.
     */
    unchanged(next: readonly ShownUnit[]) {
      const known = new Map(units.map((unit) => [unit.id, unit]));
      const kept = next.map((unit) => {
        const former = known.get(unit.id);
        return former && shallow(former, unit) ? former : unit;
      });
      if (!shallow(kept, units)) units = kept;
      return units;
    },
    /**
     * `subject` stands for the ride and its vehicle. The last track is reused only for the same
     * ones.
     */
    track: keepLast(
      (
        subject: string,
        groups: readonly TimelineGroup[],
        shown: readonly ShownUnit[],
        priorityId: string | undefined,
        aboard: boolean,
        pickup: Coordinates,
        confirmed: ConfirmedRoute | undefined,
      ) => {
        const previous = last?.subject === subject ? last.track : null;
        const track = waitingTrack(groups, shown, priorityId, previous, aboard, pickup, confirmed);
        last = { subject, track };
        return track;
      },
    ),
  };
}

function useConfirmedRoute(
  assigned: AssignedLiveUnit | undefined,
  routeLabel: string | undefined,
): ConfirmedRoute | undefined {
  const { journeyId, officialPolyline, officialColor, toward } = assigned ?? {};
  return useMemo(() => {
    const path = decodeRoutePolyline(officialPolyline);
    return path.length > 1
      ? {
          id: `confirmed:${journeyId}`,
          path,
          color: officialColor || undefined,
          label: toward ? `Hacia ${toward}` : routeLabel,
        }
      : undefined;
  }, [journeyId, officialPolyline, officialColor, toward, routeLabel]);
}
