import { besideMeters } from '@/domain/geometry';
import type { HomeArrival } from '@/passenger/maps/fleet';

import { matchesRequestedDirection } from '../state/boarding';
import type { HomeState } from '../state/homeState';
import { timelineVehicleOf } from '../state/unavailable';

export interface ListedArrival extends HomeArrival {
  /** Whether the vehicle runs in the passenger's direction, but has already passed them. */
  hasPassed: boolean;
}

/** The vehicles on the map, with the first to arrive on top. */
export function arrivalRows(home: HomeState): ListedArrival[] {
  const units = new Map(home.visibleUnits.map((unit) => [unit.id, unit]));
  const minutesOf = ({ canReceive, etaMinutes }: HomeArrival) =>
    canReceive && etaMinutes !== null ? etaMinutes : Infinity;
  return home.arrivals
    .flatMap((row) => {
      const unit = units.get(row.id);
      if (!unit) return [];
      // The vehicle that picks up the passenger is coming, even if it can take nobody else.
      if (unit.id === home.fetchingId) return { ...row, canReceive: true, hasPassed: false };
      const hasPassed =
        minutesOf(row) === Infinity &&
        matchesRequestedDirection(home, unit) &&
        (timelineVehicleOf(home, unit)?.signedMeters ?? 0) > besideMeters(unit.speed);
      return { ...row, hasPassed };
    })
    .sort((a, b) => (minutesOf(a) === minutesOf(b) ? 0 : minutesOf(a) - minutesOf(b)));
}
