import type { Fix } from './types';

/** Converts a browser's position to the format that phones use. */
export function toFix({ coords, timestamp }: GeolocationPosition): Fix {
  const { latitude, longitude, heading, speed, accuracy } = coords;
  return {
    latitude,
    longitude,
    // A standing device has no heading, which browsers report as NaN.
    heading: Number.isNaN(heading) ? null : heading,
    speed,
    accuracy,
    timestamp,
  };
}
