import type { Coordinates } from '@/domain/coordinates';
import { type HomeUnit, isDemoUnit } from '@/passenger/maps/fleet';
import { hasFreshPosition } from '@/passenger/maps/trackingSignal';
import type { QuickSelection } from '@/passenger/ride/quickParams';

import { eligibleNow } from '../state/boarding';
import type { HomeState } from '../state/homeState';
import { nearestQuickPoint, quickPath } from './quickPath';

export interface QuickState {
  unit?: HomeUnit;
  path: Coordinates[];
  /**
   * How many minutes away the vehicle is. Null if its position isn't recent, or if it can't take
   * the passenger.
   */
  minutes: number | null;
  /** Whether the walk on the map leads to this vehicle's line. */
  isAccessOnPath: boolean;
  isValid: boolean;
}

const ON_PATH_METERS = 60;

/** The current state of the vehicle in which a seat is being requested. */
export function quickState(home: HomeState, selection: QuickSelection): QuickState {
  const { demo, now, shown, isLocated } = home;
  const unit = home.units.find(
    (each) =>
      each.id === selection.unitId &&
      each.journeyId === selection.journeyId &&
      each.targetZoneId === selection.targetZoneId,
  );
  const path = quickPath(unit);
  const arrival = home.arrivals.find(({ id }) => id === unit?.id);
  const isTimed = hasFreshPosition(unit, now) && arrival?.canReceive === true;

  const runsShownWay =
    unit !== undefined &&
    (isDemoUnit(unit)
      ? unit.direction === shown.demoDirection?.direction
      : unit.routeId === shown.approachRoute?.id &&
        unit.targetZoneId === shown.approachDirection?.targetZoneId);
  const near = shown.accessPoint ? nearestQuickPoint(shown.accessPoint, path) : undefined;
  const isRightTown = selection.demo || !demo || demo.session.scope === 'PUBLIC';
  return {
    unit,
    path,
    minutes: isTimed ? arrival.etaMinutes : null,
    isAccessOnPath: runsShownWay && near !== undefined && near.meters <= ON_PATH_METERS,
    isValid:
      unit !== undefined && eligibleNow(home, unit) && isRightTown && path.length > 1 && isLocated,
  };
}
