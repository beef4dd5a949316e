/** '2025-01-31T14:05:00.000Z', the service's time. */
export type Iso = string;

/** The same instant in milliseconds since the epoch: never interchangeable. */
export type Ms = number;

/** '2025-01-31'. */
export type Day = string;

/** Encoded polyline, five decimals. */
export type Polyline = string;

/** Absolute address of a picture. */
export type Url = string;

export const COMFORTS = ['AIR', 'NO_AIR'] as const;
export type Comfort = (typeof COMFORTS)[number];

/** From the route's origin to its destination, and back. */
export type Direction = 'IDA' | 'VUELTA';

export interface Badge {
  key: string;
  /** A glyph name such as 'star-outline'. */
  icon: string;
  label: string;
}
