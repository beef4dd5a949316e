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
