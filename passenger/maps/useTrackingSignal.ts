import { useEffect, useReducer } from 'react';

import { onServiceTimeMoved, serviceNow } from '@/core/api/serviceTime';

import {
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

function useDrawnAnewAt(time: number | null): void {
  const [count, drawAnew] = useReducer((drawn: number) => drawn + 1, 0);
  useEffect(() => onServiceTimeMoved(drawAnew), []);
  useEffect(() => {
    if (time === null) return undefined;
    const timer = setTimeout(drawAnew, Math.max(0, time - serviceNow()));
    return () => clearTimeout(timer);
    // Waits on when it has drawn too early: the service's time may have gone back a little.
  }, [time, count]);
}
