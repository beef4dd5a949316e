import type { AutomaticSearchState } from '@/domain/automaticSearch';
import { isDemoUnit } from '@/passenger/maps/fleet';

import type { HomeState } from '../state/homeState';
import { fitsWishes } from './nextAlertRules';

const OLDEST_MS = 45_000;

/** Whether a search in a trial run has found a vehicle. */
export function hasFoundDemoUnit(
  { demo, units, now }: Pick<HomeState, 'demo' | 'units' | 'now'>,
  search: AutomaticSearchState,
): boolean {
  if (!search.demoRunId || demo?.session.runId !== search.demoRunId) return false;
  const { route } = demo.session;
  // In a trial run, `targetZoneId` is the direction's own id.
  const direction = route.directions.find(({ id }) => id === search.targetZoneId);
  if (!direction || route.id !== search.routeId) return false;
  return units.some(
    (unit) =>
      isDemoUnit(unit) &&
      unit.id !== search.excludeUnitId &&
      unit.routeId === search.routeId &&
      unit.direction === direction.direction &&
      (!direction.targetZoneId || unit.targetZoneId === direction.targetZoneId) &&
      unit.demoCanReceive === true &&
      fitsWishes(unit, search) &&
      Math.abs(now - Date.parse(unit.lastSeenAt)) <= OLDEST_MS,
  );
}
