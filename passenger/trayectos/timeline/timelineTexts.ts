import { displayedNumber } from '@/core/tools/rows';
import type { UnitArrival } from '@/domain/corridors';
import type { Comfort } from '@/domain/values';

export interface TimelineVehicle {
  id: string;
  name: string;
  code: string;
  /** Below 0 while the vehicle is coming, above 0 once it has passed. */
  signedMeters: number;
  speed?: number;
  seats: number;
  lastSeenAt: string;
  comfort?: Comfort;
}

/** The arrival of the same vehicle according to another source. */
export type TimelineArrival = Pick<
  UnitArrival,
  'id' | 'etaMinutes' | 'roadDistanceMeters' | 'lastSeenAt'
>;

export interface TimelineEstimate {
  minutes?: number;
  kind: 'near' | 'arrival' | 'speed' | 'unknown';
}

export interface TimelineMetrics {
  /** A colour of the passenger's theme. */
  colorKey: 'timelineApproaching' | 'timelinePassed' | 'text';
  label: string;
  description: string;
}

const NEAR_METERS = 25;
const SAME_FIX_MS = 15_000;
const [SAME_PLACE_METERS, SAME_PLACE_SHARE] = [120, 0.15];
/** The range of speeds, in metres per second, that is used to estimate an arrival time. */
const [SLOWEST, FASTEST] = [1, 55];

type Moving = Pick<TimelineVehicle, 'signedMeters' | 'speed' | 'lastSeenAt'>;

/**
 * Adapts the vehicle that is on its way to pick up the passenger. While it drives back from beyond
 * the access, it is still to come, and its speed doesn't tell when it arrives.
 */
export const stillToCome = <Vehicle extends Moving>(vehicle: Vehicle): Vehicle =>
  vehicle.signedMeters > 0
    ? { ...vehicle, signedMeters: -vehicle.signedMeters, speed: undefined }
    : vehicle;

export function timelineTime(
  vehicle: Moving,
  arrival?: TimelineArrival,
  explicitMinutes?: number | null,
): TimelineEstimate {
  const meters = Math.abs(vehicle.signedMeters);
  if (meters < NEAR_METERS) return { minutes: 0, kind: 'near' };
  if (vehicle.signedMeters < 0) {
    const told = displayedNumber(explicitMinutes) ?? 0;
    const minutes = told > 0 ? told : agreedMinutes(vehicle, arrival);
    if (minutes > 0) return { minutes: Math.ceil(minutes), kind: 'arrival' };
  }
  const speed = displayedNumber(vehicle.speed) ?? 0;
  if (speed < SLOWEST || speed > FASTEST) return { kind: 'unknown' };
  return { minutes: Math.max(1, Math.ceil(meters / speed / 60)), kind: 'speed' };
}

/**
 * The minutes of `arrival` if it refers to the same moment and place as the vehicle, otherwise 0.
 */
function agreedMinutes({ signedMeters, lastSeenAt }: Moving, arrival?: TimelineArrival): number {
  if (!arrival) return 0;
  const meters = Math.abs(signedMeters);
  const road = displayedNumber(arrival.roadDistanceMeters) ?? -1;
  const isSamePlace =
    road >= 0 && Math.abs(road - meters) <= Math.max(SAME_PLACE_METERS, meters * SAME_PLACE_SHARE);
  const isSameFix =
    Math.abs(Date.parse(arrival.lastSeenAt) - Date.parse(lastSeenAt)) <= SAME_FIX_MS;
  return isSamePlace && isSameFix ? (displayedNumber(arrival.etaMinutes) ?? 0) : 0;
}

export function timelineMetrics(
  vehicle: Moving,
  arrival?: TimelineArrival,
  explicitMinutes?: number | null,
): TimelineMetrics {
  const { signedMeters } = vehicle;
  const { minutes, kind } = timelineTime(vehicle, arrival, explicitMinutes);
  const meters = Math.abs(signedMeters);
  const distance = `${withComma((meters / 1000).toFixed(meters < 100 ? 2 : 1))} km`;
  const time = minutes === undefined ? '— min' : `${kind === 'speed' ? '≈' : ''}${minutes} min`;

  function inWords(): string {
    if (minutes === undefined) return 'tiempo por confirmar';
    if (kind === 'near') return 'en el acceso';
    return signedMeters > 0
      ? `${time} de recorrido a su velocidad, ya pasó`
      : `${time} de llegada estimada`;
  }
  const side = signedMeters < 0 ? 'antes' : 'después';
  const colorKey =
    signedMeters < 0 ? 'timelineApproaching' : signedMeters > 0 ? 'timelinePassed' : 'text';
  return {
    colorKey,
    label: `${distance} · ${time}`,
    description: `${distance} ${side} del acceso, ${inWords()}`,
  };
}

export const withComma = (text: string) => text.replace('.', ',');

export function formatTimelineDistance(meters: number): string {
  const distance = Math.abs(meters);
  return distance < 1000
    ? `${Math.round(distance / 10) * 10} m`
    : `${(distance / 1000).toFixed(1)} km`;
}

export const timelineVehicleCode = ({ code }: { code?: unknown }): string =>
  (typeof code === 'string' && code.trim()) || 'Sin código';
