import { useIsFocused } from 'expo-router';
import { useEffect, useEffectEvent, useState } from 'react';

import { serviceNow } from '@/core/api/serviceTime';
import { tell } from '@/core/api/tell';
import { type Reading, watchReadings } from '@/core/location/watchReadings';
import { appState } from '@/device/app-state';
import type { RideRequest } from '@/domain/rides';

import { ridePath } from '../ridePath';

const WATCH = { accuracy: 'high', intervalMs: 5000, distanceMeters: 0 } as const;
const VAGUEST_METERS = 25;
const OLDEST_MS = 15_000;
const PAUSE_MS = 4500;
/**
 * With this time limit, at most two posts wait on a connection that hangs. That leaves room for the
 * phone's other calls.
 */
const POST_MS = 9000;

const TEXTS = {
  active: 'Detección activa · cierre automático si el viaje está pagado y el GPS es confiable.',
  noGps: 'GPS no disponible. Puedes confirmar manualmente.',
  noLine: 'Sin conexión. Puedes confirmar manualmente.',
};

/** Whether the position is precise and recent enough to tell the passenger from the vehicle. */
export const isPreciseReading = ({ accuracy, speed, capturedAt }: Reading, now = serviceNow()) =>
  accuracy !== undefined &&
  accuracy >= 0 &&
  accuracy <= VAGUEST_METERS &&
  speed !== undefined &&
  now - Date.parse(capturedAt) <= OLDEST_MS;

/**
 * While the passenger is looking at the ride, their phone sends its exact position to the service,
 * so that the ride can end automatically. Returns a text about this for the passenger.
 */
export function useDropoffDetection(
  rideId: string,
  isWanted: boolean,
  refresh: () => Promise<unknown>,
): string {
  const isOnTop = useIsFocused();
  const [text, setText] = useState('');
  const isRunning = isWanted && isOnTop;
  const readAgain = useEffectEvent(() => refresh().catch(() => undefined));

  useEffect(() => {
    if (!isRunning) return undefined;
    let isOver = false;
    let postedAt = -Infinity;

    async function post(reading: Reading) {
      const { lat, lng, accuracy, speed, capturedAt } = reading;
      const detection = { dropoffDetection: true, autoDropoffDetection: true };
      const body = { lat, lng, accuracy, speed, capturedAt, ...detection };
      try {
        const options = { once: true, timeout: POST_MS };
        const ride = await tell<RideRequest>(ridePath(rideId, 'location'), body, options);
        if (!isOver && ride.status === 'COMPLETED') await readAgain();
      } catch {
        if (!isOver) setText(TEXTS.noLine);
      }
    }
    function take(reading: Reading) {
      const now = performance.now();
      if (appState.current() !== 'active' || now - postedAt < PAUSE_MS) return;
      if (!isPreciseReading(reading)) return;
      postedAt = now;
      setText(TEXTS.active);
      void post(reading);
    }
    const stop = watchReadings(take, WATCH, () => setText(TEXTS.noGps));
    return () => {
      isOver = true;
      stop();
      setText('');
    };
  }, [rideId, isRunning]);

  return text;
}
