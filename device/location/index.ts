import * as ExpoLocation from 'expo-location';

import type { Fix, Location, LocationAccuracy, LocationPermission } from './types';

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
    toFix(await ExpoLocation.getCurrentPositionAsync({ accuracy: ACCURACY[accuracy] })),

  async lastKnownFix({ maxAgeMs, requiredAccuracyMeters }) {
    const found = await ExpoLocation.getLastKnownPositionAsync({
      maxAge: maxAgeMs,
      requiredAccuracy: requiredAccuracyMeters,
    });
    return found && toFix(found);
  },

  async watch({ accuracy, intervalMs, distanceMeters }, listener) {
    const subscription = await ExpoLocation.watchPositionAsync(
      { accuracy: ACCURACY[accuracy], timeInterval: intervalMs, distanceInterval: distanceMeters },
      (found) => listener(toFix(found)),
    );
    return () => subscription.remove();
  },

  async reverseGeocode(point) {
    const addresses = await ExpoLocation.reverseGeocodeAsync(point);
    return addresses.map(({ street, streetNumber, district, city, subregion }) => ({
      street,
      streetNumber,
      district,
      city,
      subregion,
    }));
  },
};

function toPermission({ granted, canAskAgain }: LocationPermission): LocationPermission {
  return { granted, canAskAgain };
}

export function toFix({ coords, timestamp }: ExpoLocation.LocationObject): Fix {
  const { latitude, longitude, heading, speed, accuracy } = coords;
  return { latitude, longitude, heading, speed, accuracy, timestamp };
}
