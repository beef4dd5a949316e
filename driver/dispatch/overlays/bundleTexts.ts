import { plural } from '@/domain/plural';
import type { KnownBundle } from '@/driver/journey/journeyInterface';

import type { Offer } from '../offerChecks';

type Group = Pick<KnownBundle, 'candidates' | 'passengerCount'>;

/** How many people ride if the driver accepts the group. */
export const bundleRiders = ({ candidates, passengerCount }: Group): number =>
  candidates.reduce(
    (sum, { riderCount, partySize }) => sum + Math.max(1, Number(riderCount ?? partySize) || 1),
    0,
  ) || passengerCount;

export function bundleTitle(bundle: Group): string {
  const count = bundleRiders(bundle);
  return `${count} pasajero${plural(count)} para tu recorrido`;
}

export const bundleAlert = (bundle: KnownBundle) => ({
  title: `${bundle.passengerCount} pasajero${plural(bundle.passengerCount)} recomendado${plural(bundle.passengerCount)}`,
  body: `${bundle.recommendedSeats}/${bundle.seatsAvailable} puestos · +${bundle.totalDetourMinutes} min estimados`,
});

export interface DetourChip {
  isOnTheWay: boolean;
  text: string;
}

/**
 * How many minutes of detour a passenger's pickup or drop-off needs. If it needs none, the chip
 * shows how far the passenger walks.
 */
export function detourChip(offer: Offer, end: 'pickup' | 'dropoff'): DetourChip {
  const word = end === 'pickup' ? 'RECOGIDA' : 'BAJADA';
  const place = offer[end];
  if (place?.noDetour) {
    const walk = Number(place.walkDistanceMeters) || 0;
    const meters = walk > 0 ? ` · ${Math.round(walk)} m` : '';
    return { isOnTheWay: true, text: `${word} SIN DESVÍO${meters}` };
  }
  const known = end === 'pickup' ? offer.pickupDetourMinutes : offer.dropoffDetourMinutes;
  const minutes = Math.max(0, Number(known ?? offer.detourBreakdown?.[end]?.minutes) || 0);
  return { isOnTheWay: false, text: `DESVÍO ${word} · +${minutes} min` };
}

/** The question before a group is given to other drivers. */
export function ignoreTexts({ passengerCount }: Group) {
  const isOne = passengerCount === 1;
  const what = isOne ? 'esta solicitud' : 'esta recomendación';
  return {
    button: `Ignorar ${what}`,
    title: `¿Ignorar ${what}?`,
    message: `Kelto liberará ${isOne ? 'esta solicitud' : 'estas solicitudes'} para que otro conductor pueda tomarla. No volverá a mostrártela durante esta búsqueda.`,
  };
}
