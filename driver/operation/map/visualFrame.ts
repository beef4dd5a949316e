import { hide } from '@/device/map/styleRules';
import { metersBetween } from '@/domain/coordinates';
import { type Reading, validDriverPoint } from '@/driver/maps/geometry';

/**
 * Positions arrive about once a second. Between them, the vehicle glides without any React
 * component rendering again.
 */

export const DRIVER_VISUAL_FRAME_MS = 50;
export const DRIVER_MARKER_FRAME_MS = 100;
export const DRIVER_CAMERA_FRAME_MS = 200;

const WORST_ACCURACY_METERS = 65;
export const MOVED_METERS = 1.5;
const LONGEST_GLIDE_METERS = 150;
const LONGEST_GAP_MS = 6000;

export interface VisualFix extends Reading {
  accuracy?: number | null;
  /** The navigator's positions don't have it. */
  capturedAt?: string;
}

export interface VisualMotion {
  from: VisualFix;
  to: VisualFix;
  startMs: number;
  durationMs: number;
  fromHeading: number;
  toHeading: number;
}

export const isUsableAccuracy = (accuracy: number | null | undefined) =>
  accuracy == null ||
  (Number.isFinite(accuracy) && accuracy >= 0 && accuracy <= WORST_ACCURACY_METERS);

export const usableVisualFix = <F extends VisualFix>(fix: F | null | undefined): fix is F =>
  validDriverPoint(fix) && isUsableAccuracy(fix.accuracy);

/**
 * Chooses the position to draw. Once the screen has had a good position of its own, the vehicle
 * stays there until the next good one.
 */
export function chooseVisualFix(
  own: VisualFix | null,
  navigators: VisualFix | null,
  last: VisualFix | null,
): VisualFix | null {
  if (usableVisualFix(own)) return own;
  if (last?.capturedAt) return last;
  return usableVisualFix(navigators) ? navigators : last;
}

export const visualTargetChanged = (last: VisualFix | null, fix: VisualFix) =>
  !last ||
  metersBetween(last, fix) >= MOVED_METERS ||
  last.heading !== fix.heading ||
  last.speed !== fix.speed;

const share = (progress: number) => Math.min(1, Math.max(0, progress));

export function smoothVisualFix(from: VisualFix, to: VisualFix, progress: number): VisualFix {
  const part = share(progress);
  return {
    ...to,
    latitude: from.latitude + (to.latitude - from.latitude) * part,
    longitude: from.longitude + (to.longitude - from.longitude) * part,
  };
}

/** A heading between `from` and `to`, turning the shorter way round. */
export function visualHeadingBetween(from: number, to: number, progress: number): number {
  const turn = ((to - from + 540) % 360) - 180;
  return (from + turn * share(progress) + 360) % 360;
}

/**
 * How long the vehicle glides to a new position, or 0 to jump there. This is a little longer than
 * the time between positions, so that the vehicle is still moving when the next one arrives.
 */
export function driverVisualDuration(gapMs: number, meters: number): number {
  if (!Number.isFinite(meters) || meters > LONGEST_GLIDE_METERS || gapMs > LONGEST_GAP_MS) return 0;
  const usual = (gapMs > 0 ? gapMs : 1000) * 1.05 + 50;
  return Math.round(Math.min(2800, Math.max(350, usual)));
}

export function sampleDriverVisual(motion: VisualMotion, nowMs: number) {
  const { from, to, startMs, durationMs, fromHeading, toHeading } = motion;
  const progress = durationMs > 0 ? share((nowMs - startMs) / durationMs) : 1;
  return {
    fix: smoothVisualFix(from, to, progress),
    heading: visualHeadingBetween(fromHeading, toHeading, progress),
    isDone: progress >= 1,
  };
}

export const officialLineColor = (color: string | null | undefined) =>
  color && /^#[0-9a-f]{6}$/i.test(color) ? color : '#246BFD';

/** Hides places of interest, public transport, buildings and the signs with road numbers. */
export const DRIVER_MAP_STYLE = JSON.stringify([
  hide('poi'),
  hide('transit'),
  hide('road', 'labels.icon'),
  hide('landscape.man_made'),
]);
