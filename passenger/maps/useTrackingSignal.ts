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
  useRenderAt(nextSignalChange(unit));
  return trackingSignal(unit);
}

function useRenderAt(time: number | null): void {
  const [count, renderAgain] = useReducer((drawn: number) => drawn + 1, 0);
  useEffect(() => onServiceTimeMoved(renderAgain), []);
  useEffect(() => {
    if (time === null) return undefined;
    const timer = setTimeout(renderAgain, Math.max(0, time - serviceNow()));
    return () => clearTimeout(timer);
    // `count` restarts the timer if it ran too early: the service's time may have been put back a
    // little.
  }, [time, count]);
}
