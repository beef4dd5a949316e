import { distanceMeters, lengthMeters, pointAlong } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';

import { endsAt, followOnLine, metersUntil, placeOnLine, tripOnLine } from './onLine';

type Corners = [east: number, north: number][];

const at = (east: number, north: number) => ({ lat: 9.74 + north / 111_195, lng: east / 109_600 });

/** A line with a point every 50 m, as real ones have. */
function lineThrough(corners: Corners): Point[] {
  const line = corners.map(([east, north]) => at(east, north));
  const parts = Math.round(lengthMeters(line) / 50);
  return Array.from({ length: parts + 1 }, (_, part) => pointAlong(line, part * 50));
}

const ROUND: Corners = [
  [0, 0],
  [0, 3000],
  [1200, 3000],
  [1200, 4200],
  [0, 4200],
  [0, 1500],
  [900, 1500],
];
const RING: Corners = [
  [0, 0],
  [0, 2000],
  [2000, 2000],
  [2000, 0],
  [0, 0],
];
const DEAD_END: Corners = [
  [0, 0],
  [0, 1500],
  [1200, 1500],
  [0, 1500],
  [0, 3000],
];

/** Drives along a line, and returns how many metres off each place is, apart from the GPS error. */
function drive(line: readonly Point[], seen: readonly number[]): number[] {
  const length = lengthMeters(line);
  const direction = { line, lengthMeters: length };
  const back = { line: line.toReversed(), lengthMeters: length };
  let reached = 0;
  let last: Point | undefined;
  return seen.map((along, index) => {
    const { lat, lng } = pointAlong(line, along);
    const noise = [0, 20, -30, 10][index % 4]! / 111_195;
    const fix = { lat: lat + noise, lng: lng - noise, accuracy: 20 };
    const moved = last ? distanceMeters(last, fix) : 0;
    reached = followOnLine(fix, { direction, back, reached, moved });
    last = fix;
    const offBack = placeOnLine(back.line, fix).alongMeters - (length - along);
    return Math.max(Math.abs(placeOnLine(line, fix).alongMeters - along), Math.abs(offBack));
  });
}

const between = (from: number, to: number) =>
  Array.from({ length: Math.ceil((to - from) / 50) }, (_, index) => from + index * 50);

test.each([
  ['goes round a district and back along the same street', ROUND],
  ['enters a street and leaves it again', DEAD_END],
  ['ends where it began', RING],
])('a vehicle keeps its place on a line that %s', (_, corners) => {
  const line = lineThrough(corners);
  const stands = Array.from({ length: 20 }, () => 2500);
  const seen = [...between(0, 2500), ...stands, ...between(2500, lengthMeters(line))];
  expect(Math.max(...drive(line, seen))).toBeLessThan(130);
});

test.each([
  ['begins its day there', []],
  ['was not seen on the way round the district', between(0, 2400)],
])('a vehicle that %s soon has the right place on a street used twice', (_, before) => {
  const seen = [...before, ...between(8400, 10_200)];
  const later = drive(lineThrough(ROUND), seen).slice(before.length + 10);
  expect(Math.max(...later)).toBeLessThan(60);
});

test('a vehicle that turns back early is seen on its way back', () => {
  const seen = [...between(0, 2500), ...between(200, 2500).toReversed()];
  expect(drive(lineThrough(ROUND), seen).at(-1)).toBeLessThan(60);
});

test.each([
  ['away from the town', at(0, 1700), at(0, 2700), 1700, 2700],
  ['back towards it', at(0, 2700), at(0, 1700), 8100, 9100],
  ['into the district', at(0, 1700), at(1200, 3600), 1700, 4800],
  ['to the last stop', at(0, 1700), at(900, 1500), 9100, 10_200],
])('on a street used twice, a passenger rides %s by the shortest way', (_, from, to, on, off) => {
  const line = lineThrough(ROUND);
  const trip = tripOnLine(line, from, to)!;
  expect(trip.pickup.alongMeters).toBeCloseTo(on, -1);
  expect(trip.dropoff.alongMeters).toBeCloseTo(off, -1);
  const saved = { ...from, along: trip.pickup.alongMeters };
  expect(placeOnLine(line, saved).alongMeters).toBeCloseTo(on, -1);
});

test.each([
  ['is on its way there', ROUND, 1000, 700],
  ['has just passed', ROUND, 1800, -100],
  ['has driven on into the district', ROUND, 2200, 6900],
  ['has passed for the second time', ROUND, 9600, -500],
  ['begins where it will end', RING, 0, 1700],
])('somebody on a street used twice waits for a vehicle that %s', (_, corners, from, meters) => {
  const line = lineThrough(corners);
  // The other side of the street is a little nearer, or further away.
  for (const east of [-8, 8])
    expect(metersUntil(line, from, at(east, 1700))).toBeCloseTo(meters, -1);
});

test('a vehicle takes nobody to its last stop from there, even if its line began there, too', () => {
  const line = lineThrough(RING);
  const terminal = at(20, 0);
  expect(metersUntil(line, 4000, terminal)).toBeLessThan(-3900);
  expect(endsAt({ line, lengthMeters: lengthMeters(line) }, terminal)).toBe(false);
});
