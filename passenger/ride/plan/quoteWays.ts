import { displayedNumber, objectRows } from '@/core/tools/rows';
import type { QuoteOption } from '@/domain/rides';

import { finiteLatLng } from '../places';
import type { Quote } from './quote';
import { matchedQuote, type Quoted } from './quoteFigures';

/** The options for pickup and drop-off that a quote offers, and their texts. */

const optionOf = (options: unknown, mode: QuoteOption['mode']): QuoteOption | undefined =>
  objectRows<QuoteOption>(options).find((option) => option.mode === mode);

export function quoteOptions(state: Quoted) {
  const { quote } = state;
  const walk = optionOf(quote?.pickupOptions, 'WALK_TO_PICKUP');
  const place = walk?.available && matchedQuote(state) ? walk.meetingPoint : undefined;
  return {
    walk,
    detour: optionOf(quote?.pickupOptions, 'AUTO_DETOUR'),
    corridor: optionOf(quote?.destinationOptions, 'CORRIDOR'),
    direct: optionOf(quote?.destinationOptions, 'DIRECT_DESTINATION'),
    meetingPoint: finiteLatLng(place?.lat, place?.lng),
  };
}

/**
 * Whether the destination is on the trayecto, so that the passenger needn't choose where to get
 * off.
 */
export function smartDestination(quote: Quote | null): { status: 'on' | 'off' | 'unknown' } {
  if (!quote || quote.coverageAvailable === false) return { status: 'unknown' };
  const meters = displayedNumber(quote.dropoffAccessMeters);
  const corridor = optionOf(quote.destinationOptions, 'CORRIDOR');
  const direct = optionOf(quote.destinationOptions, 'DIRECT_DESTINATION');
  const isFree =
    corridor?.available === true &&
    direct?.available === true &&
    [corridor.walkDistanceMeters, direct.detourMeters, direct.extraUsd].every(
      (value) => displayedNumber(value) === 0,
    );
  if (meters !== null && meters >= 0 && meters <= 25 && isFree) return { status: 'on' };
  return { status: meters !== null && meters > 25 ? 'off' : 'unknown' };
}

const REFUSALS: Record<string, string> = {
  PICKUP_DETOUR_DISABLED: 'Modalidad desactivada',
  EXCLUSIVE_PICKUP_REQUIRED: 'Requiere vehículo completo libre',
  REQUOTE_REQUIRED: 'Selecciona para cotizar',
  ROAD_UNAVAILABLE: 'Distancia vial sin verificar',
  WALK_UNVERIFIED: 'Caminata sin verificar',
};

function known(value: unknown): number | null {
  const number = displayedNumber(value);
  return number !== null && number >= 0 ? number : null;
}

/** Describes an option to the passenger in a short text. */
export function optionLabel(option: QuoteOption | undefined, isOnFoot: boolean): string {
  if (!option) return 'Selecciona para cotizar';
  const { walkDistanceMeters, walkDurationMinutes, vehicleEtaMinutes } = option;
  if (option.available !== true) {
    const reason = String(option.reason ?? '');
    if (isOnFoot && reason === 'WALK_LIMIT') {
      return `${walkDistanceMeters ?? '—'} m · Supera el límite`;
    }
    if (isOnFoot && reason === 'WALK_TIMING') {
      return `${walkDurationMinutes ?? '—'} min a pie · KELTO en ${vehicleEtaMinutes ?? '—'} min`;
    }
    return REFUSALS[reason] ?? 'Fuera del límite';
  }
  if (isOnFoot) {
    const [meters, minutes] = [known(walkDistanceMeters), known(walkDurationMinutes)];
    return meters === null || minutes === null
      ? 'Distancia a pie por verificar'
      : `${meters} m · ${minutes} min a pie · Sin recargo`;
  }
  const [meters, extra] = [known(option.detourMeters), known(option.extraUsd)];
  if (meters === 0 && extra === 0) return 'Sobre el trayecto · Sin recargo';
  const way =
    meters === null ? 'Distancia por verificar' : `${(meters / 1000).toFixed(2)} km adicionales`;
  const minutes = known(option.detourMinutes);
  const price = extra === null ? 'Por cotizar' : `+$${extra.toFixed(2)}`;
  return [way, minutes ? `${minutes} min` : '', price].filter(Boolean).join(' · ');
}
