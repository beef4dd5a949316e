import type { ScreenPoint } from '@/device/map/types';

/**
 * Places a vehicle's card on the map: above or below the vehicle or, if there is no room, where it
 * doesn't hide the vehicle.
 */

export interface Frame {
  width: number;
  height: number;
}

export interface CardPlacement {
  left: number;
  top: number;
  anchored: boolean;
  /** On which side of the card the vehicle is. */
  tip?: 'up' | 'down';
  tipLeft: number;
}

const MARGIN = 6;
/** The distance between the card and the middle of the vehicle. */
const CLEARANCE = 38;
const [TIP_HALF, TIP_FROM_LEFT, TIP_FROM_RIGHT] = [5, 8, 18];
const USUAL_HEIGHT = 120;

const hold = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value));

export function bubblePosition(
  frame: Frame,
  point: ScreenPoint | null,
  width: number,
  height: number,
  topInset: number,
  bottomInset: number,
): CardPlacement | undefined {
  const isInside =
    point && point.x >= 0 && point.x <= frame.width && point.y >= 0 && point.y <= frame.height;
  const furthestLeft = frame.width - width - MARGIN;
  const highest = Math.max(MARGIN, topInset);
  const lowest = frame.height - Math.max(MARGIN, bottomInset) - height;
  if (!isInside || furthestLeft < MARGIN || lowest < highest) return undefined;

  const left = hold(point.x - width / 2, MARGIN, furthestLeft);
  const tipLeft = hold(point.x - left - TIP_HALF, TIP_FROM_LEFT, width - TIP_FROM_RIGHT);
  const sides = [
    { top: point.y - CLEARANCE - height, tip: 'down' },
    { top: point.y + CLEARANCE, tip: 'up' },
  ] as const;
  const side = sides.find(({ top }) => top >= highest && top <= lowest);
  return side && { ...side, left, tipLeft, anchored: true };
}

const FREE = { top: 0, right: 0, bottom: 0, left: 0 };

/**
 * The padding that a map needs, so that the vehicle in its middle is beside its card and not under
 * it.
 */
export function paddingForCard(
  frame: Frame,
  height: number,
  topInset: number,
  bottomInset: number,
) {
  const middle = { x: frame.width / 2, y: frame.height / 2 };
  const fits = bubblePosition(frame, middle, 0, height, topInset, bottomInset);
  return fits || height === 0 ? FREE : { ...FREE, top: topInset, bottom: bottomInset + height };
}

export function vehicleCardPosition(
  frame: Frame,
  point: ScreenPoint | null,
  width: number,
  measuredHeight: number,
  topInset: number,
  bottomInset: number,
): CardPlacement {
  const isMeasured = measuredHeight > 0 && Number.isFinite(measuredHeight);
  const height = isMeasured ? measuredHeight : USUAL_HEIGHT;
  const beside = isMeasured
    ? bubblePosition(frame, point, width, height, topInset, bottomInset)
    : undefined;
  if (beside) return beside;

  const lowest = Math.max(MARGIN, frame.height - height - MARGIN);
  const upper = hold(topInset, MARGIN, lowest);
  const lower = hold(frame.height - Math.max(MARGIN, bottomInset) - height, MARGIN, lowest);
  // A vehicle in the upper half leaves the lower one free.
  const isVehicleAbove = point !== null && point.y < (upper + lower + height) / 2;
  return {
    left: Math.max(MARGIN, (frame.width - width) / 2),
    top: lower >= upper && isVehicleAbove ? lower : upper,
    anchored: false,
    tipLeft: 0,
  };
}
