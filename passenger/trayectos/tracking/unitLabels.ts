import { serviceNow } from '@/core/api/serviceTime';
import { displayedNumber } from '@/core/tools/rows';
import type { IconName } from '@/core/ui/Icon';
import { type TrackingSignal, trackingSignal } from '@/passenger/maps/trackingSignal';

import type { ShownUnit } from './shownUnits';

/** The labels on a vehicle's card. */

export const unitSignal = (unit: ShownUnit, now?: number): TrackingSignal =>
  trackingSignal(unit, now);

const upper = (text: unknown) => String(text ?? '').toUpperCase();

export function vehicleIcon({ type }: ShownUnit): IconName {
  if (upper(type).includes('CARRO')) return 'car-sport';
  return upper(type).includes('AUTOBUS') ? 'bus' : 'car';
}

export function vehicleLabel({ type }: ShownUnit): string {
  const names = [
    ['CARRO', 'Carro'],
    ['AUTOBUS', 'Autobús'],
    ['VAN', 'Van'],
  ] as const;
  return names.find(([word]) => upper(type).includes(word))?.[1] ?? 'Buseta';
}

export const signalLabel = (signal: TrackingSignal): string =>
  signal === 'LIVE' ? 'en vivo' : signal === 'STALE' ? 'señal débil' : 'sin señal';

/** Names of colours in the passenger's theme. */
export const signalTone = (signal: TrackingSignal) =>
  signal === 'LIVE' ? 'green' : signal === 'STALE' ? 'warning' : 'danger';

export function directionLabel({ activeSession, direction }: ShownUnit): string {
  const sense = activeSession?.direction ?? direction;
  return sense === 'VUELTA' ? 'Vuelta' : sense === 'IDA' ? 'Ida' : 'En trayecto';
}

export function occupancyLabel({ occupancyStatus }: ShownUnit): string {
  const status = upper(occupancyStatus);
  return status === 'FULL' ? 'Llena' : status === 'MEDIUM' ? 'Media' : 'Disponible';
}

export function occupancyTone({ occupancyStatus }: ShownUnit) {
  const status = upper(occupancyStatus);
  return status === 'FULL' ? 'danger' : status === 'MEDIUM' ? 'warning' : 'green';
}

export function seatsLabel(unit: ShownUnit): string {
  const seats = displayedNumber(unit.availableSeats);
  return seats === null ? occupancyLabel(unit) : `${Math.max(0, seats)} libres`;
}

export function distanceLabel({ distanceKm }: ShownUnit): string | null {
  const distance = displayedNumber(distanceKm);
  return distance === null ? null : `${distance.toFixed(1)} km`;
}

/**
 * The passengers on board, the capacity, the free seats, and the share that is taken in percent.
 */
export function occupancyOf(unit: ShownUnit) {
  const occupancy = Math.max(0, displayedNumber(unit.occupancy) ?? 0);
  const capacity = Math.max(1, displayedNumber(unit.capacity) ?? 1);
  const seats = Math.max(0, displayedNumber(unit.availableSeats) ?? capacity - occupancy);
  const percent = Math.min(100, Math.round((occupancy / capacity) * 100));
  return { occupancy, capacity, seats, percent };
}

/** "MT-01 · Centro → Tipuro". With `orText`, a `route` that is only a text is shown as it is. */
export function routeLabel({ route }: ShownUnit, { orText = false } = {}): string {
  if (typeof route === 'string') return (orText && route) || 'Trayecto activo';
  return [route?.code, route?.name].filter(Boolean).join(' · ') || 'Trayecto activo';
}

export const routeOf = ({ route }: ShownUnit) =>
  route && typeof route === 'object' ? route : undefined;

export function lastSeen(time: string | undefined, now = serviceNow()): string {
  const seconds = Math.floor((now - Date.parse(time ?? '')) / 1000);
  if (!(seconds >= 5)) return 'ahora';
  if (seconds < 60) return `hace ${seconds} s`;
  if (seconds < 3600) return `hace ${Math.floor(seconds / 60)} min`;
  return `hace ${Math.floor(seconds / 3600)} h`;
}

export function freshnessMessage(unit: ShownUnit, now = serviceNow()): string {
  const signal = unitSignal(unit, now);
  if (signal === 'LIVE') {
    const age = lastSeen(unit.lastSeenAt, now);
    return `Ubicación actualizada ${age}. El tiempo es aproximado.`;
  }
  return signal === 'STALE'
    ? 'La señal está débil; la llegada puede variar.'
    : 'No hay una ubicación reciente de esta unidad.';
}
