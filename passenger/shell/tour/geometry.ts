import type { TourTarget } from './steps';

export interface Rect {
  x: number;
  y: number;
  width: number;
  height: number;
}

const EDGE = 3;

interface Margins {
  side: number;
  above: number;
  below: number;
}

const AROUND: Margins = { side: 4, above: 4, below: 4 };
// Include the label below a tab's icon.
const AROUND_TAB_ICON: Margins = { side: 10, above: 9, below: 18 };

/**
 * The highlighted area around a target, in the host's coordinates. Null if there is nothing to
 * highlight.
 */
export function highlightRect(host: Rect, target: Rect, key: TourTarget): Rect | null {
  if (Math.min(host.width, host.height, target.width, target.height) < 2) return null;
  const isTabIcon = key === 'wallet' || key === 'activity' || key === 'profile';
  const { side, above, below } = isTabIcon ? AROUND_TAB_ICON : AROUND;
  const x = target.x - host.x;
  const y = target.y - host.y;
  const left = Math.max(EDGE, x - side);
  const top = Math.max(EDGE, y - above);
  const right = Math.min(host.width - EDGE, x + target.width + side);
  const bottom = Math.min(host.height - EDGE, y + target.height + below);
  if (right <= left + 2 || bottom <= top + 2) return null;
  return { x: left, y: top, width: right - left, height: bottom - top };
}

export const isNearlySame = (a: Rect | null, b: Rect | null) =>
  a !== null &&
  b !== null &&
  (['x', 'y', 'width', 'height'] as const).every((side) => Math.abs(a[side] - b[side]) < 1);

const GAP = 14;
const TIP_EDGE = 8;

/**
 * The place of the tip, always inside the area: below the highlight if it fits there, otherwise
 * above. If it fits in neither place, it is on the side with more room.
 */
export function tipPlace(
  rect: Rect | null,
  area: { width: number; height: number },
  tipHeight: number,
) {
  const width = Math.min(336, Math.max(0, area.width - 2 * GAP));
  const within = (value: number, least: number, most: number) =>
    Math.min(Math.max(value, least), Math.max(least, most));

  const lowest = area.height - tipHeight - TIP_EDGE;
  if (!rect) {
    const middle = Math.round(area.height * 0.52 - tipHeight / 2);
    return { width, left: GAP, top: within(middle, TIP_EDGE, lowest) };
  }
  const roomAbove = Math.max(0, rect.y - GAP);
  const roomBelow = Math.max(0, area.height - rect.y - rect.height - GAP);
  const needed = tipHeight + 12;
  const isBelow = roomBelow >= needed || (roomBelow >= roomAbove && roomAbove < needed);
  const top = isBelow ? rect.y + rect.height + GAP : rect.y - tipHeight - GAP;
  const left = rect.x + rect.width / 2 - width / 2;
  return {
    width,
    left: within(left, GAP, area.width - width - GAP),
    top: within(top, TIP_EDGE, lowest),
  };
}
