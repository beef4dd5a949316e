import * as ExpoLocation from 'expo-location';
import * as TaskManager from 'expo-task-manager';

import { toFix } from '@/device/location';
import type { Fix } from '@/device/location/types';
import { metersBetween } from '@/domain/coordinates';

import type { BackgroundLocation, LocationBatch } from './types';

/**
 * Android runs an app's timers in the background only while it hands over a position, and a phone
 * that stands still reports none. So a second task asks for the position even if it hasn't changed.
 */
const WAKE_MS = 120_000;
/** How long the timers run then: enough to connect again. */
const AWAKE_MS = 1500;
const wakeTaskOf = (taskName: string) => `${taskName}-still`;
const wakeListeners = new Set<() => void>();

/** The updates that run in this run of the app. `last` is the last position that their task got. */
const running = new Map<string, { distanceMeters: number; last: Fix | null }>();

type Delivery = { locations?: ExpoLocation.LocationObject[] } | undefined;
const fixesOf = (delivery: Delivery) => (delivery?.locations ?? []).map(toFix);

const pause = (ms: number) => new Promise<void>((resolve) => void setTimeout(resolve, ms));
const stopWaking = (taskName: string) =>
  ExpoLocation.stopLocationUpdatesAsync(wakeTaskOf(taskName)).catch(() => undefined);

export const backgroundLocation: BackgroundLocation = {
  async permission() {
    const { granted, canAskAgain } = await ExpoLocation.getBackgroundPermissionsAsync();
    return { granted, canAskAgain };
  },
  async requestPermission() {
    const { granted, canAskAgain } = await ExpoLocation.requestBackgroundPermissionsAsync();
    return { granted, canAskAgain };
  },

  defineTask(taskName, body) {
    if (TaskManager.isTaskDefined(taskName)) return;

    async function report(batch: LocationBatch) {
      const updates = running.get(taskName);
      if (updates && 'fixes' in batch) updates.last = batch.fixes.at(-1) ?? updates.last;
      await body(batch);
    }
    TaskManager.defineTask<Delivery>(taskName, ({ data, error }) =>
      report(error ? { error: error.message } : { fixes: fixesOf(data) }),
    );

    TaskManager.defineTask<Delivery>(wakeTaskOf(taskName), async ({ data }) => {
      for (const listener of wakeListeners) listener();
      const updates = running.get(taskName);
      // Expo hands each position to only one task. Pass it on if the other task should have got it,
      // since it may be the last one before the vehicle parks.
      const fixes = fixesOf(data);
      const fix = fixes.at(-1);
      const isMissed =
        fix && (!updates?.last || metersBetween(updates.last, fix) >= updates.distanceMeters);
      await Promise.all([
        isMissed && report({ fixes }),
        // After Android has ended the app, it brings this task back, but runs it every two seconds.
        updates ? pause(AWAKE_MS) : stopWaking(taskName),
      ]);
    });
  },

  async start(taskName, { intervalMs, distanceMeters, notice }) {
    await ExpoLocation.startLocationUpdatesAsync(taskName, {
      accuracy: ExpoLocation.Accuracy.High,
      timeInterval: intervalMs,
      distanceInterval: distanceMeters,
      pausesUpdatesAutomatically: false,
      showsBackgroundLocationIndicator: true,
      foregroundService: {
        notificationTitle: notice.title,
        notificationBody: notice.body,
        notificationColor: notice.color,
      },
    });
    running.set(taskName, { distanceMeters, last: null });
    // The updates are still useful if this fails, but the app may lose contact in the background.
    await ExpoLocation.startLocationUpdatesAsync(wakeTaskOf(taskName), {
      accuracy: ExpoLocation.Accuracy.High,
      timeInterval: WAKE_MS,
      distanceInterval: 0,
    }).catch((error: unknown) => console.warn('The app won’t be woken:', error));
  },
  async stop(taskName) {
    try {
      await ExpoLocation.stopLocationUpdatesAsync(taskName);
    } finally {
      // Stop the second task last. If the updates are just starting, it could otherwise stay alone.
      running.delete(taskName);
      await stopWaking(taskName);
    }
  },
  hasStarted: (taskName) => ExpoLocation.hasStartedLocationUpdatesAsync(taskName),

  onWake(listener) {
    wakeListeners.add(listener);
    return () => void wakeListeners.delete(listener);
  },
};
