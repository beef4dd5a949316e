import { freeSeats, type HomeUnit, isDemoUnit } from '@/passenger/maps/fleet';
import { matchesDisplayedSense } from '@/passenger/trayectos/timeline/directions';
import { buildTimelineGroups } from '@/passenger/trayectos/timeline/timelineGroups';

import { type BoardingScene, matchesRequestedDirection } from './boarding';

export const WRONG_SENSE = 'Circula en otro sentido';
export const CALCULATING = 'Calculando llegada';

/** Where the vehicle is on its line, relative to the passenger, however far it has passed them. */
export const timelineVehicleOf = ({ position, now }: BoardingScene, unit: HomeUnit) =>
  buildTimelineGroups(position, [unit], now, Infinity)[0]?.vehicles[0];

interface Obstacles {
  isLocated: boolean;
  hasRide: boolean;
  /** Whether the vehicle has passed the passenger. */
  hasPassed: boolean;
}

/** Why a vehicle can't take the passenger: the first reason that applies. */
export function unavailableReason(
  scene: BoardingScene,
  unit: HomeUnit,
  { isLocated, hasRide, hasPassed }: Obstacles,
): string {
  if (!isLocated) return 'Activa tu ubicación';
  if (hasRide) return 'Ya tienes un viaje activo';
  const { route, direction, isAnswered } = scene.shown;
  if (!isDemoUnit(unit) && !isAnswered) {
    // The service is asked again whenever the passenger has walked on. Until it answers, only the
    // direction on the screen is known.
    return matchesDisplayedSense(unit, route?.id ?? '', direction) ? CALCULATING : WRONG_SENSE;
  }
  if (!matchesRequestedDirection(scene, unit)) return WRONG_SENSE;
  if (hasPassed) return 'Ya pasó tu acceso';
  return freeSeats(unit) === 0 ? 'Sin puestos disponibles' : 'Recogida no disponible';
}
