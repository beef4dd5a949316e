import type { Point } from '@/domain/geometry';

/** Reads "9.7509,-63.1766". What can't be read is NaN. */
export function pointFrom(text: string): Point {
  const [lat = NaN, lng = NaN] = text.split(',').map(Number);
  return { lat, lng };
}

/** Reads points with a space between them. */
export const lineFrom = (text: string): Point[] => text.split(' ').map(pointFrom);
