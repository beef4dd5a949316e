import { distanceMeters, type Point } from './geometry';

export interface Coordinates {
  latitude: number;
  longitude: number;
}

/** The middle of the town, for as long as no better place is known. */
export const TOWN_CENTER: Coordinates = { latitude: 9.7509, longitude: -63.1766 };

/** False for NaN, too: positions come from phones, old records and screen parameters. */
export const isOnEarth = ({ latitude, longitude }: Coordinates): boolean =>
  Number.isFinite(latitude) &&
  Number.isFinite(longitude) &&
  Math.abs(latitude) <= 90 &&
  Math.abs(longitude) <= 180;

/** The place with the short names, `lat` and `lng`, that the service uses. */
export const pointOf = ({ latitude, longitude }: Coordinates): Point => ({
  lat: latitude,
  lng: longitude,
});

/** The place with the long names, `latitude` and `longitude`, that phones and maps use. */
export const placeOf = ({ lat, lng }: Point): Coordinates => ({ latitude: lat, longitude: lng });

export const metersBetween = (a: Coordinates, b: Coordinates): number =>
  distanceMeters(pointOf(a), pointOf(b));

/** The shortest text that reads back to the same number, but never "1e-7". */
export function plainDecimal(value: number): string {
  const [digits = '', zeros] = String(Math.abs(value)).split('e-');
  const size = zeros ? `0.${'0'.repeat(Number(zeros) - 1)}${digits.replace('.', '')}` : digits;
  return value < 0 ? `-${size}` : size;
}

/** A place as the query string of a call. */
export const pointQuery = ({ latitude, longitude }: Coordinates): string =>
  `lat=${plainDecimal(latitude)}&lng=${plainDecimal(longitude)}`;
