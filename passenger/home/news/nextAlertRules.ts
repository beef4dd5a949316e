import type { NextInterest } from '@/domain/rides';
import type { Comfort } from '@/domain/values';
import { freeSeats, type HomeUnit } from '@/passenger/maps/fleet';

import { canWalkTo, eligibleNow } from '../state/boarding';
import type { HomeState } from '../state/homeState';
import { minutesToAccess } from '../state/walk';

/** What kind of vehicle the passenger wants, and how long the alert waits for it. */
export interface AlertWishes {
  seats: 1 | 2 | 3 | 4;
  comfort: Comfort | 'ANY';
  minutes: 5 | 10 | 15 | 30;
}

/** Whether the alert is for the trayecto and direction that the home shows. */
export const matchesShown = ({ shown }: HomeState, interest: NextInterest): boolean =>
  interest.routeId === shown.approachRoute?.id && interest.targetZoneId === shown.targetZoneId;

export const fitsWishes = (
  unit: HomeUnit,
  { seats, comfort }: Pick<NextInterest, 'seats' | 'comfort'>,
): boolean => freeSeats(unit) >= seats && (comfort === 'ANY' || unit.comfort === comfort);

/** The vehicle that the alert has found, if it is still suitable and the passenger can reach it. */
export function foundUnit(home: HomeState, interest: NextInterest): HomeUnit | undefined {
  if (!matchesShown(home, interest)) return undefined;
  const unit = home.units.find(({ id }) => id === interest.unitId);
  const arrival = home.shown.approachArrivals.find(({ id }) => id === interest.unitId);
  const isReachable = arrival !== undefined && canWalkTo(arrival, minutesToAccess(home.shown));
  const isFitting = unit !== undefined && eligibleNow(home, unit) && fitsWishes(unit, interest);
  return isFitting && isReachable ? unit : undefined;
}

export const FOUND = 'Hay un KELTO compatible · Ver disponibilidad';
export const SEARCHING = 'Buscando tu KELTO · sin reserva';

export function alertText(home: HomeState, interest: NextInterest): string {
  // Without an answer about the passenger's place, for example because the phone hasn't found it, the
  // home may show any trayecto. The alert is active all the same.
  const isPlaceKnown = home.isFar || home.shown.approachRoute !== undefined;
  if (isPlaceKnown && !matchesShown(home, interest)) {
    return 'Aviso activo en otro sentido o trayecto';
  }
  if (foundUnit(home, interest)) return FOUND;
  return interest.notified ? 'Aviso enviado · revisa la disponibilidad' : SEARCHING;
}
