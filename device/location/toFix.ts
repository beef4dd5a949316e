import type { Fix } from './types';

/** A browser's position as phones tell theirs. */
export function toFix({ coords, timestamp }: GeolocationPosition): Fix {
  const { latitude, longitude, heading, speed, accuracy } = coords;
  return {
    latitude,
    longitude,
    // A standing device has no direction, which browsers call "not a number".
    heading: Number.isNaN(heading) ? null : heading,
    speed,
    accuracy,
    timestamp,
  };
}
