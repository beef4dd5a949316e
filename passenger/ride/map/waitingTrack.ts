import type { Coordinates } from '@/domain/coordinates';
import { directedPath, projectOnDirectedPath } from '@/passenger/trayectos/timeline/directedPaths';
import {
  isWithinTimelineRange,
  TIMELINE_PASSED_METERS,
  type TimelineGroup,
} from '@/passenger/trayectos/timeline/timelineGroups';
import type { ShownUnit } from '@/passenger/trayectos/tracking/shownUnits';

/** The path that the timeline shows, which may also be the line on the map. */
export interface WaitingTrack {
  path: readonly Coordinates[];
  color?: string;
  group: TimelineGroup;
}

/** The path of the ride's own journey. It is known even before a vehicle can be placed on it. */
export interface ConfirmedRoute {
  id: string;
  path: readonly Coordinates[];
  color?: string;
  label?: string;
}

const NEAR_PATH_METERS = 2000;

/** The colour, if every map can draw it. */
export const sixDigitColor = (color: unknown): string | undefined =>
  typeof color === 'string' && /^#[\da-f]{6}$/i.test(color) ? color : undefined;

export function pathForGroup(
  units: readonly ShownUnit[],
  groupId?: string,
): readonly Coordinates[] {
  const runs = (unit: ShownUnit) => directedPath(unit)?.key === groupId;
  const unit = groupId ? units.find(runs) : undefined;
  return (unit && directedPath(unit)?.path) ?? [];
}

/**
 * The path to show. For a waiting passenger, it ends a little beyond the pickup; once they are
 * aboard, it is shown to its end. It stays while its vehicle is missing from an answer.
 */
export function waitingTrack(
  groups: readonly TimelineGroup[],
  units: readonly ShownUnit[],
  priorityId?: string,
  previous?: WaitingTrack | null,
  aboard = false,
  pickup?: Coordinates | null,
  confirmed?: ConfirmedRoute | null,
): WaitingTrack | null {
  const former = groups.find(({ id }) => id === previous?.group.id);
  const group = priorityId
    ? (groups.find(({ vehicles }) => vehicles.some(({ id }) => id === priorityId)) ?? former)
    : (former ?? groups[0]);
  if (!group) {
    if (!previous) return confirmedTrack(confirmed, pickup, aboard);
    return { ...previous, group: { ...previous.group, vehicles: [], outsideCount: 0 } };
  }

  const path = pathForGroup(units, group.id);
  const running = units.filter((unit) => directedPath(unit)?.key === group.id);
  const colored = running.find(({ id }) => id === priorityId) ?? running[0];
  const ofRoute = typeof colored?.route === 'object' ? colored.route?.color : undefined;
  const color = sixDigitColor(colored?.routeColor || ofRoute) ?? previous?.color;

  const place = aboard && pickup ? projectOnDirectedPath(pickup, path) : undefined;
  const afterMeters = place
    ? Math.max(0, place.totalMeters - place.offset)
    : Math.min(TIMELINE_PASSED_METERS, group.afterMeters);
  const vehicles = group.vehicles.filter(({ signedMeters }) =>
    isWithinTimelineRange(signedMeters, undefined, group.beforeMeters, afterMeters),
  );
  return {
    path: path.length > 1 ? path : (previous?.path ?? []),
    color,
    group: { ...group, afterMeters, vehicles },
  };
}

function confirmedTrack(
  route: ConfirmedRoute | null | undefined,
  pickup: Coordinates | null | undefined,
  aboard: boolean,
): WaitingTrack | null {
  const place = route && pickup ? projectOnDirectedPath(pickup, route.path) : undefined;
  if (!route || !place || place.distance > NEAR_PATH_METERS) return null;
  const rest = Math.max(0, place.totalMeters - place.offset);
  return {
    path: route.path,
    color: route.color,
    group: {
      id: route.id,
      label: route.label || 'Trayecto confirmado',
      accessMeters: Math.round(place.distance),
      beforeMeters: place.offset,
      afterMeters: aboard ? rest : Math.min(TIMELINE_PASSED_METERS, rest),
      vehicles: [],
      outsideCount: 0,
    },
  };
}
