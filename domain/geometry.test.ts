import { distanceMeters, lengthMeters, pointAlong, stretchOf } from './geometry';

const line = [
  { lat: 9.74, lng: -63.18 },
  { lat: 9.75, lng: -63.18 },
  { lat: 9.75, lng: -63.17 },
  { lat: 9.76, lng: -63.17 },
];
const whole = lengthMeters(line);

test.each([
  [0, whole, 4],
  [500, 700, 2],
  [500, 1500, 3],
  [whole - 200, 300, 4],
  [-50, whole + 50, 4],
])('the stretch from %d m to %d m keeps the line’s bends', (from, to, points) => {
  const stretch = stretchOf(line, from, to);
  const inside = (meters: number) => Math.min(whole, Math.max(0, meters));
  expect(stretch).toHaveLength(points);
  expect(lengthMeters(stretch)).toBeCloseTo(Math.abs(inside(to) - inside(from)), 3);
  expect(distanceMeters(stretch[0] ?? line[3]!, pointAlong(line, from))).toBeLessThan(0.01);
});
