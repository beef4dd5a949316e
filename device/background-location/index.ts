import * as ExpoLocation from 'expo-location';
import * as TaskManager from 'expo-task-manager';

import { toFix } from '@/device/location';

import type { BackgroundLocation } from './types';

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
    TaskManager.defineTask<{ locations?: ExpoLocation.LocationObject[] } | undefined>(
      taskName,
      ({ data, error }) =>
        body(error ? { error: error.message } : { fixes: (data?.locations ?? []).map(toFix) }),
    );
  },

  start: (taskName, { intervalMs, distanceMeters, notice }) =>
    ExpoLocation.startLocationUpdatesAsync(taskName, {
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
    }),
  stop: (taskName) => ExpoLocation.stopLocationUpdatesAsync(taskName),
  hasStarted: (taskName) => ExpoLocation.hasStartedLocationUpdatesAsync(taskName),
};
