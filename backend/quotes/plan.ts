import type { Place } from '@/domain/geometry';

import { placeAt } from '../maps/places';
import { detourTo } from '../rides/detour';
import type { Detour } from '../rides/detour';
import type { TownLife } from '../town/townLife';
import type { Corridor } from './corridor';
import { isAimed } from './quoteRequest';
import type { QuoteRequest } from './quoteRequest';

export const WHOLE_VEHICLE_SEATS = 4;
const DETOUR_METERS = 2000;

/** How the passenger gets to the vehicle, and where it leaves them. */
export interface Plan {
  corridor: Corridor;
  /** The place on the line that is nearest to the origin. */
  foot: Place;
  /**
   * A private ride, or one with four seats, which counts as a whole vehicle. Only then may the
   * vehicle come to the origin.
   */
  isWhole: boolean;
  /** The vehicle comes to the origin. */
  isFetched: boolean;
  toPickup: Detour;
  /** The vehicle drives on to the destination itself. */
  isBrought: boolean;
  toDropoff: Detour | null;
}

export function planFor(life: TownLife, request: QuoteRequest, corridor: Corridor): Plan {
  const { origin, destination } = corridor;
  const { line } = corridor.direction;
  const isWhole = request.exclusiveRide === true || request.partySize === WHOLE_VEHICLE_SEATS;
  return {
    corridor,
    foot: placeAt(corridor.pickup.point),
    isWhole,
    isFetched: request.pickupMode === 'AUTO_DETOUR' && isWhole,
    toPickup: detourTo(life, line, origin),
    isBrought: request.arrivalMode === 'DIRECT_DESTINATION' && destination !== null,
    toDropoff: destination && detourTo(life, line, destination),
  };
}

export const isNearLine = ({ offMeters }: Detour): boolean => offMeters <= DETOUR_METERS;

/** What to choose instead if the vehicle would have to leave its trayecto for too long, or "". */
export function detourIssue(
  request: QuoteRequest,
  { isFetched, toPickup, isBrought, toDropoff }: Plan,
): string {
  if (isFetched && !isNearLine(toPickup)) {
    return 'Tu salida está muy lejos del trayecto para recogerte ahí. Elige caminar al trayecto.';
  }
  if (!isBrought || !toDropoff || isNearLine(toDropoff)) return '';
  // The screen for a chosen vehicle can't change how to get off.
  const advice = isAimed(request)
    ? 'Vuelve al mapa y elige otro.'
    : 'Elige bajar sobre el trayecto.';
  return `Tu destino está muy lejos del trayecto para dejarte ahí. ${advice}`;
}
