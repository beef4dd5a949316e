import * as ExpoLocation from 'expo-location';

import type { Fix, Location, LocationAccuracy, PositionPermission } from './types';

const ACCURACY: Record<LocationAccuracy, ExpoLocation.Accuracy> = {
  balanced: ExpoLocation.Accuracy.Balanced,
  high: ExpoLocation.Accuracy.High,
};

export const location: Location = {
  servicesEnabled: () => ExpoLocation.hasServicesEnabledAsync(),
  foregroundPermission: async () =>
    toPermission(await ExpoLocation.getForegroundPermissionsAsync()),
  requestForegroundPermission: async () =>
    toPermission(await ExpoLocation.requestForegroundPermissionsAsync()),

  currentFix: async (accuracy) =>
    toFix(
      await ExpoLocation.getCurrentPositionAsync({
        accuracy: ACCURACY[accuracy],
        ...(await mayAsk()),
      }),
    ),

  async lastKnownFix({ maxAgeMs, requiredAccuracyMeters }) {
    const found = await ExpoLocation.getLastKnownPositionAsync({
      maxAge: maxAgeMs,
      requiredAccuracy: requiredAccuracyMeters,
    });
    return found && toFix(found);
  },

  async watch({ accuracy, intervalMs, distanceMeters }, listener) {
    const subscription = await ExpoLocation.watchPositionAsync(
      {
        accuracy: ACCURACY[accuracy],
        timeInterval: intervalMs,
        distanceInterval: distanceMeters,
        ...(await mayAsk()),
      },
      (found) => listener(toFix(found)),
    );
    return () => subscription.remove();
  },
};

function toPermission(answer: ExpoLocation.LocationPermissionResponse): PositionPermission {
  const { granted, canAskAgain, android } = answer;
  return { granted, canAskAgain, precise: granted && android?.accuracy !== 'coarse' };
}

/**
 * Each reading may first ask the user to improve the phone's accuracy. If they refuse, it fails
 * although there is a position. The question helps only while location is off, so it's allowed only
 * then.
 */
const mayAsk = async () => ({
  mayShowUserSettingsDialog: !(await ExpoLocation.hasServicesEnabledAsync()),
});

export function toFix({ coords, timestamp }: ExpoLocation.LocationObject): Fix {
  const { latitude, longitude, heading, speed, accuracy } = coords;
  return { latitude, longitude, heading: knownHeading(heading, speed), speed, accuracy, timestamp };
}

/** Android reports 0 for an unknown heading, which would turn a standing vehicle north. */
const knownHeading = (heading: number | null, speed: number | null) =>
  heading === 0 && !speed ? null : heading;
