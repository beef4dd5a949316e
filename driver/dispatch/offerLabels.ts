/*
 * Turns an offer's fields into the Spanish words and the countdown shown to the driver.
 */
import { serviceNow } from '@/core/api/serviceTime';

import type { Offer } from './offerChecks';

export const offerTitle = ({ directedRequest }: Offer) =>
  directedRequest ? 'SOLICITUD DIRECTA' : 'PASAJERO COMPATIBLE';

export const offerPickup = ({ pickupMode }: Offer) =>
  pickupMode === 'WALK_TO_PICKUP' ? 'Recogida sobre el trayecto' : 'Punto de recogida';

/**
 * A flexible drop-off hides even a known label. An empty label counts as missing.
 */
export const offerDropoff = ({ flexibleDropoff, dropoff }: Offer) =>
  flexibleDropoff ? 'Parada a indicar por el pasajero' : dropoff?.label || 'Destino pendiente';

/** Whole seconds until the offer ends, or 0 if it has ended. Null if it has no end. */
export function offerSeconds(
  { recommendedUntil, expiresAt }: Offer,
  now = serviceNow(),
): number | null {
  // A missing time becomes an empty string, which parses to NaN and is dropped, as are unreadable
  // dates.
  const ends = [recommendedUntil, expiresAt]
    .map((time) => Date.parse(time ?? ''))
    .filter((time) => !Number.isNaN(time));
  return ends.length > 0 ? Math.max(0, Math.ceil((Math.min(...ends) - now) / 1000)) : null;
}
