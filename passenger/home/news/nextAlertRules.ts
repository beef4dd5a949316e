import type { NextInterest } from '@/domain/rides';

import { eligibleNow } from '../state/boarding';
import { freeSeats, type HomeUnit } from '../state/fleet';
import type { HomeState } from '../state/homeState';

/** Whether the alert waits for what the home shows now. */
export const matchesShown = ({ shown }: HomeState, interest: NextInterest): boolean =>
  interest.routeId === shown.approachRoute?.id && interest.targetZoneId === shown.targetZoneId;

/** The vehicle that the alert has found, while it still fits. */
export function foundUnit(home: HomeState, interest: NextInterest): HomeUnit | undefined {
  if (!matchesShown(home, interest)) return undefined;
  const unit = home.units.find(({ id }) => id === interest.unitId);
  const isFitting =
    unit !== undefined &&
    eligibleNow(home, unit) &&
    freeSeats(unit) >= interest.seats &&
    (interest.comfort === 'ANY' || unit.comfort === interest.comfort);
  return isFitting ? unit : undefined;
}

export function alertText(home: HomeState, interest: NextInterest): string {
  if (!matchesShown(home, interest)) return 'Aviso activo en otro sentido o trayecto';
  if (foundUnit(home, interest)) return 'Hay un KELTO compatible · Ver disponibilidad';
  return interest.notified
    ? 'Aviso enviado · revisa la disponibilidad'
    : 'Buscando tu KELTO · sin reserva';
}
