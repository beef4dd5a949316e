/** The marks on a gauge's dial, from its left end over the top to its right end. */

const RADIUS = 31;
const CENTRE = { x: 43, y: 38 };

export interface Tick {
  index: number;
  major: boolean;
  left: number;
  top: number;
  rotate: string;
}

export const TACHOMETER_TICKS: readonly Tick[] = Array.from({ length: 11 }, (_, index) => {
  const angle = 180 - 18 * index;
  const radians = (angle * Math.PI) / 180;
  const major = index % 5 === 0;
  return {
    index,
    major,
    left: CENTRE.x + RADIUS * Math.cos(radians) - 1.25,
    top: CENTRE.y - RADIUS * Math.sin(radians) - (major ? 4 : 2.5),
    rotate: `${90 - angle}deg`,
  };
});
