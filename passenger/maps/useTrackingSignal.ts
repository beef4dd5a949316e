import { useEffect, useReducer } from 'react';

import { onServiceTimeMoved, serviceNow } from '@/core/api/serviceTime';

import {
  nextSignalChange,
  type SignalledUnit,
  type TrackingSignal,
  trackingSignal,
} from './trackingSignal';

/** The signal of a vehicle. It goes stale by itself if no new position arrives. */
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
    // `count` restarts the timer if it ran too early: the service's time may have been put back a
    // little.
  }, [time, count]);
}
