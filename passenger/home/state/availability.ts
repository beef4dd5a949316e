import type { RideRequest } from '@/domain/rides';
import { hasMissedPickup, vehicleSilentSince } from '@/passenger/ride/rideFacts';

import type { HomeState } from './homeState';

/** What the availability text can report besides the vehicles that are coming. */
export interface AvailabilityNews {
  /**
   * How the last automatic search ended, or why it couldn't be cancelled. This comes before
   * everything else.
   */
  searchMessage?: string;
  search?: 'searching' | 'found';
  /** `isDone`: whether it has found its vehicle, or has already notified the passenger. */
  alert?: { text: string; isDone: boolean };
  watch?: { code: string; minutes: number | null };
  /** Whether the vehicles are being loaded while no earlier answer is still valid. */
  isAsking: boolean;
  hasFailed: boolean;
  /** Whether loading has failed for so long that the last answer no longer counts. */
  isOutdated?: boolean;
  isFiltered: boolean;
}

export const OUTDATED = 'No se pudo actualizar';
export const FAR_AWAY = 'Kelto aún no llega a tu zona';

/** During a ride, the text is only about the ride's own vehicle. */
function ownVehicle(ride: RideRequest, now: number, minutes?: number | null): string {
  const { status, ridePhase } = ride;
  // The phase stays "arrived" even after the driver has waited and driven on.
  if (hasMissedPickup(ride)) return '¿Tu KELTO pasó de largo?';
  if (status === 'PICKED_UP') return 'Ya estás en tu Kelto';
  if (ridePhase === 'DRIVER_ARRIVED') return 'Tu Kelto te espera';
  if (minutes != null) return `Tu Kelto · ${minutes} min`;
  return `Tu Kelto · ${vehicleSilentSince(ride, now) ? 'Llegada por confirmar' : 'En camino'}`;
}

/** The home's short text about the next vehicle, or why there is none. */
export function availabilityLine(home: HomeState, news: AvailabilityNews): string {
  const { demo, next, visibleUnits, summary, shown } = home;
  if (news.searchMessage) return news.searchMessage;
  if (news.isOutdated) return OUTDATED;
  if (news.search === 'found') return 'KELTO encontrado · Revisa tu viaje';
  if (news.search) return 'Buscando tu KELTO…';
  if (home.isFar) return FAR_AWAY;
  if (home.ride && home.ride.status !== 'SEARCHING') {
    return ownVehicle(home.ride, home.now, next?.etaMinutes);
  }
  const hasDemoUnit = visibleUnits.some(({ id }) => id.startsWith('demo-kelto-'));
  if (demo?.session.scope === 'PUBLIC' && hasDemoUnit) return summary;
  if (news.alert && !(news.alert.isDone && next)) return news.alert.text;
  const { code, minutes = null } = news.watch ?? {};
  if (minutes !== null) return `${code} · Aviso activo · ${minutes} min`;
  if (next) return `Próximo Kelto · ${next.etaMinutes} min · ${next.seatsAvailable} puestos`;
  if (news.watch) return 'Aviso activo · ETA por confirmar';
  if (visibleUnits.length > 0 && (demo || !news.isAsking)) return summary;
  if (news.isAsking) return 'Buscando unidades…';
  if (news.hasFailed) return OUTDATED;
  if (!demo && shown.approachRoute?.operationalEnabled === false) {
    return 'Próximamente en operación';
  }
  return news.isFiltered ? 'Sin unidades con este filtro' : 'Sin unidades disponibles';
}
