import { useEffect, useReducer } from 'react';

import { serviceNow } from '@/core/api/serviceTime';

import {
  isVisibleTrackingUnit,
  nextSignalChange,
  type SignalledUnit,
  type TrackingSignal,
  trackingSignal,
} from './trackingSignal';

/** The signal of a vehicle, which grows old also while nothing new comes in. */
export function useTrackingSignal(unit: SignalledUnit): TrackingSignal {
  useDrawnAnewAt(nextSignalChange(unit));
  return trackingSignal(unit);
}

/** The vehicles that may be on the map: who has been silent for too long leaves by itself. */
export function useVisibleUnits<Unit extends SignalledUnit>(units: readonly Unit[]): Unit[] {
  const visible = units.filter((unit) => isVisibleTrackingUnit(unit));
  const changes = visible.map((unit) => nextSignalChange(unit) ?? Infinity);
  useDrawnAnewAt(Math.min(...changes));
  return visible;
}

function useDrawnAnewAt(time: number | null): void {
  const [, drawAnew] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    if (time === null || time === Infinity) return undefined;
    const timer = setTimeout(drawAnew, Math.max(0, time - serviceNow()));
    return () => clearTimeout(timer);
  }, [time]);
}
