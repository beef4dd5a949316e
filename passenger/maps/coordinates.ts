import { distanceMeters, type Point } from '@/domain/geometry';

export interface Coordinates {
  latitude: number;
  longitude: number;
}

/** Also false for what is no number: positions come from phones, old records and screen parameters. */
export const isOnEarth = ({ latitude, longitude }: Coordinates): boolean =>
  Number.isFinite(latitude) &&
  Number.isFinite(longitude) &&
  Math.abs(latitude) <= 90 &&
  Math.abs(longitude) <= 180;

/** The same place as the service names it. */
export const pointOf = ({ latitude, longitude }: Coordinates): Point => ({
  lat: latitude,
  lng: longitude,
});

export const metersBetween = (a: Coordinates, b: Coordinates): number =>
  distanceMeters(pointOf(a), pointOf(b));
