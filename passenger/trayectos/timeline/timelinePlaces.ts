import { displayedNumber } from '@/core/tools/rows';

import type { TimelineVehicle } from './timelineTexts';

/** Places vehicles on a track of a given width in pixels. */

export const TIMELINE_MARKER_WIDTH = 48;
export const TIMELINE_LANE_HEIGHT = 36;
/** How far a marker at either end sticks out beyond the track. */
export const TIMELINE_EDGE_BLEED = 14;

const INSET = TIMELINE_MARKER_WIDTH / 2 - TIMELINE_EDGE_BLEED;

export interface PlacedTimelineVehicle {
  v: TimelineVehicle;
  actualLeft: number;
  left: number;
  lane: 0;
}

const hold = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value));

/** 0 at the start of the path, 1 at the last point that is shown after the access. */
export function timelineFraction(signedMeters: number, before: unknown, after: unknown): number {
  const start = Math.max(0, displayedNumber(before) ?? 0);
  const span = start + Math.max(0, displayedNumber(after) ?? 0);
  return span === 0 ? 0 : hold((start + signedMeters) / span, 0, 1);
}

export const timelineCenterX = (fraction: number, width: number): number =>
  hold(INSET + fraction * Math.max(0, width - 2 * INSET), 0, width);

/** The vehicles with `firstId` and `secondId` come first. */
export function placeTimelineVehicles(
  vehicles: readonly TimelineVehicle[],
  width: number,
  fractionOf: (signedMeters: number) => number,
  firstId?: string,
  secondId?: string,
): PlacedTimelineVehicle[] {
  if (!(width - 2 * INSET >= 0 && width < Infinity)) return [];
  const byId = new Map<string, TimelineVehicle>();
  for (const vehicle of vehicles) {
    const isPlaced =
      Number.isFinite(vehicle.signedMeters) && Number.isFinite(fractionOf(vehicle.signedMeters));
    if (isPlaced && !byId.has(vehicle.id)) byId.set(vehicle.id, vehicle);
  }
  const rank = (id: string) => (id === firstId ? 0 : id === secondId ? 1 : 2);
  return Array.from(byId.values())
    .sort((a, b) => rank(a.id) - rank(b.id) || (a.id < b.id ? -1 : 1))
    .map((v) => {
      const fraction = hold(fractionOf(v.signedMeters), 0, 1);
      const left = timelineCenterX(fraction, width) - TIMELINE_MARKER_WIDTH / 2;
      return { v, actualLeft: left, left, lane: 0 };
    });
}

export function timelineVehiclesOverlap(placed: readonly PlacedTimelineVehicle[]): boolean {
  const lefts = placed.map(({ left }) => left).sort((a, b) => a - b);
  return lefts.some(
    (left, index) => index > 0 && left - (lefts[index - 1] ?? left) < TIMELINE_MARKER_WIDTH,
  );
}

/** The track has one lane, however many vehicles are on it. */
export const timelineTrackHeight = (_placed: readonly PlacedTimelineVehicle[]): number =>
  TIMELINE_LANE_HEIGHT;

const BUBBLE_WIDTH = 186;

/**
 * Maps a marker's left edge to the offset of its bubble. The bubble stays above the marker as long
 * as it fits on the track.
 */
export function timelineBubbleGeometry(width: number, markerWidth: number) {
  if (!(markerWidth > 0 && width >= markerWidth && width < Infinity)) return undefined;
  const bubbleWidth = Math.min(BUBBLE_WIDTH, width);
  const span = width - markerWidth;
  const half = Math.max(0, (bubbleWidth - markerWidth) / 2);
  const stops = [0, Math.min(span, half), Math.max(0, span - half), span];
  const distinct = Array.from(new Set(stops)).sort((a, b) => a - b);
  const inputRange = distinct.length > 1 ? distinct : [0, 1];
  const outputRange = inputRange.map((left) =>
    span === 0 ? 0 : hold(left + markerWidth / 2 - bubbleWidth / 2, 0, width - bubbleWidth) - left,
  );
  return { bubbleWidth, inputRange, outputRange };
}
