import type { IconName } from '@/core/ui/Icon';
import type { HomeArrival, HomeUnit } from '@/passenger/maps/fleet';
import { hasFreshPosition } from '@/passenger/maps/trackingSignal';
import type { TimelineMetrics } from '@/passenger/trayectos/timeline/timelineTexts';

import { CALCULATING, WRONG_SENSE } from '../state/unavailable';

interface Facts {
  vehicle: HomeUnit;
  arrival?: HomeArrival;
  metrics?: TimelineMetrics;
  canRequest: boolean;
  unavailableReason: string;
  /** The service's time. */
  now: number;
}

export interface ArrivalTexts {
  isOld: boolean;
  icon: IconName;
  text: string;
  distance?: string;
}

const isKnown = (value: unknown): value is number => Number.isFinite(value);

/** Says what is known about the vehicle's arrival, and nothing more than that. */
export function arrivalTexts(facts: Facts): ArrivalTexts {
  const { vehicle, arrival, metrics, canRequest, unavailableReason, now } = facts;
  const isOld = !hasFreshPosition(vehicle, now);
  const isWrongSense = unavailableReason === WRONG_SENSE;
  const isCalculating = unavailableReason === CALCULATING;
  const meters = arrival?.roadDistanceMeters;
  const distance = isKnown(meters)
    ? `${(meters / 1000).toFixed(1).replace('.', ',')} km`
    : undefined;

  if (isOld) {
    return { isOld, icon: 'information-circle-outline', text: 'Ubicación pendiente de actualizar' };
  }
  if (isWrongSense) return { isOld, icon: 'swap-horizontal', text: 'Circula hacia otro sentido' };
  if (isCalculating) return { isOld, icon: 'sync', text: 'Calculando llegada…' };
  if (canRequest && isKnown(arrival?.etaMinutes)) {
    return {
      isOld,
      icon: 'time-outline',
      text: `Llegada aprox. · ${arrival.etaMinutes} min`,
      distance: distance && `${distance} hasta tu recogida`,
    };
  }
  const hasPassed = metrics?.colorKey === 'timelinePassed';
  return {
    isOld,
    icon: 'information-circle-outline',
    text: hasPassed
      ? 'Ya pasó tu acceso'
      : canRequest
        ? (distance ?? 'Llegada estimada')
        : 'Llegada sin confirmar',
  };
}
