/** A time as the service sends it: '2025-01-31T14:05:00.000Z'. */
export type Iso = string;

/** A time in milliseconds since the epoch. A field is either this or `Iso`, never both. */
export type Ms = number;

/** '2025-01-31'. */
export type Day = string;

/** Encoded polyline, five decimals. */
export type Polyline = string;

/** Absolute address of a picture. */
export type Url = string;

export const COMFORTS = ['AIR', 'NO_AIR'] as const;
export type Comfort = (typeof COMFORTS)[number];

/** IDA leads from the trayecto's origin to its destination, VUELTA back. */
export type Direction = 'IDA' | 'VUELTA';

export interface Badge {
  key: string;
  /** The name of an icon, such as 'star-outline'. */
  icon: string;
  label: string;
}
