import type { RideRequest } from '@/domain/rides';
import { hasMissedPickup } from '@/passenger/ride/rideFacts';

import type { HomeState } from './homeState';

/** What the home's line can tell besides the vehicles that come. */
export interface AvailabilityNews {
  /** How an automatic search has ended: it stands above everything until the next one. */
  searchMessage?: string;
  search?: 'searching' | 'found';
  /** `isDone`: it has found its vehicle, or told of one. */
  alert?: { text: string; isDone: boolean };
  watch?: { code: string; minutes: number | null };
  /** The service is being asked for vehicles, and there is no earlier answer that still counts. */
  isAsking: boolean;
  hasFailed: boolean;
  /** Asking has failed for so long that the last answer says nothing any more. */
  isOutdated?: boolean;
  isFiltered: boolean;
}

export const OUTDATED = 'No se pudo actualizar';
export const FAR_AWAY = 'Kelto aún no llega a tu zona';

/** During a ride the line speaks of the ride's own vehicle alone. */
function ownVehicle(ride: RideRequest, minutes?: number | null): string {
  const { status, ridePhase } = ride;
  // Its phase stays "arrived" when the driver waited and drove on.
  if (hasMissedPickup(ride)) return '¿Tu KELTO pasó de largo?';
  if (status === 'PICKED_UP') return 'Ya estás en tu Kelto';
  if (ridePhase === 'DRIVER_ARRIVED') return 'Tu Kelto te espera';
  return `Tu Kelto · ${minutes == null ? 'Llegada por confirmar' : `${minutes} min`}`;
}

/** The one line that says whether a vehicle comes. */
export function availabilityLine(home: HomeState, news: AvailabilityNews): string {
  const { demo, next, visibleUnits, summary, shown } = home;
  if (news.searchMessage) return news.searchMessage;
  if (news.isOutdated) return OUTDATED;
  if (news.search === 'found') return 'KELTO encontrado · Revisa tu viaje';
  if (news.search) return 'Buscando tu KELTO…';
  if (home.isFar) return FAR_AWAY;
  if (home.ride && home.ride.status !== 'SEARCHING') return ownVehicle(home.ride, next?.etaMinutes);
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
