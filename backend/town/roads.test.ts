import { decodePoints, distanceMeters, nearestOnLine, pointAlong } from '@/domain/geometry';

import { directions } from '../maps/directions';
import { detourTo } from '../rides/detour';
import { drivingWay, walkingWay } from './roads';
import { townLife } from './townLife';
import { DIRECTIONS, TRAYECTOS } from './trayectos';

const life = townLife({ sim: false, simSpeed: 1, simVehicles: 0 });
const road = (index: number) => TRAYECTOS[index]?.line ?? [];
const on = (index: number, meters: number) => pointAlong(road(index), meters);
const near = (index: number, meters: number, lat: number) => {
  const point = on(index, meters);
  return { ...point, lat: point.lat + lat };
};
const offRoads = (point: { lat: number; lng: number }) =>
  Math.min(...TRAYECTOS.map(({ line }) => nearestOnLine(line, point).offMeters));

test.each([
  ['one way', 500, 3500],
  ['the other way', 3500, 500],
])('driving along a main road %s follows its bends at the town’s pace', (_, from, to) => {
  const way = drivingWay(life, near(0, from, 0.0003), on(0, to));
  expect(way.stretches).toHaveLength(1);
  expect(Math.abs(way.meters - 3000)).toBeLessThan(40);
  expect(way.seconds).toBeCloseTo(way.meters / 10);
  const faster = drivingWay({ ...life, speed: 4 }, on(0, from), on(0, to));
  expect(faster.seconds).toBeCloseTo(faster.meters / 40);
});

test('driving to a house beside a main road ends at its door', () => {
  const door = near(0, 3500, 0.001);
  expect(offRoads(door)).toBeGreaterThan(45);
  const { stretches } = drivingWay(life, on(0, 500), door);
  expect(stretches[0]?.meters).toBeGreaterThan(2900);
  expect(stretches.at(-1)?.line.at(-1)).toEqual(door);
});

test('a way from one main road to another turns where they meet', () => {
  const way = drivingWay(life, on(0, 4000), on(2, 7500));
  expect(way.stretches).toHaveLength(2);
  const line = way.stretches.flatMap((stretch) => stretch.line);
  expect(Math.max(...line.map(offRoads))).toBeLessThan(1);
  const gaps = line.slice(1).map((point, index) => distanceMeters(line[index] ?? point, point));
  expect(Math.max(...gaps)).toBeLessThan(80);
});

test('a long way from a side street uses the main roads, and a short one doesn’t', () => {
  const door = near(0, 500, -0.006);
  const way = drivingWay(life, door, near(0, 5000, 0.004));
  expect(way.stretches[0]?.line[0]).toEqual(door);
  expect(way.stretches.some(({ meters }) => meters > 2500)).toBe(true);

  const neighbour = { lat: door.lat - 0.001, lng: door.lng + 0.001 };
  const around = drivingWay(life, door, neighbour);
  expect(around.meters).toBeLessThan(250);
});

test('a way that is calculated again on the way keeps its corner', () => {
  const [from, to] = [near(1, 100, 0.01), near(1, 900, 0.013)];
  const [first, second] = walkingWay(from, to).stretches;
  for (const meters of [30, 60]) {
    const here = pointAlong(first?.line ?? [], meters);
    const [left, after] = walkingWay(here, to).stretches;
    expect(left?.meters).toBeCloseTo((first?.meters ?? 0) - meters, 0);
    expect(after?.meters).toBeCloseTo(second?.meters ?? 0, 0);
  }
});

test.each([
  ['on foot along the trayecto', walkingWay(on(1, 100), on(1, 900)), 800 / (4.8 / 3.6)],
  ['on foot to the same place', walkingWay(on(1, 100), on(1, 100)), 1],
  ['by car to the same place', drivingWay(life, on(1, 100), on(1, 100)), 1],
  ['around a corner', walkingWay(near(1, 100, 0.01), near(1, 100, 0.011)), 83],
])('%s: there is always a way, and its steps add up', (_, way, seconds) => {
  const [route] = directions(way);
  const leg = route?.legs[0];
  expect(Math.abs((leg?.duration.value ?? 0) - seconds)).toBeLessThan(8);
  expect(decodePoints(route?.overviewPolyline ?? '').length).toBeGreaterThan(1);
  const total = leg?.steps.reduce((sum, step) => sum + step.distance.value, 0) ?? 0;
  expect(Math.abs(total - (leg?.distance.value ?? 0))).toBeLessThan(5);
});

test('a detour takes half the time once the town runs twice as fast', () => {
  const { line } = DIRECTIONS[0]!;
  const door = { lat: line[20]!.lat, lng: line[20]!.lng + 0.005 };
  const { seconds, ...rest } = detourTo(life, line, door);
  expect(seconds).toBeGreaterThan(100);
  const faster = detourTo({ ...life, speed: 2 * life.speed }, line, door);
  expect(faster).toEqual({ ...rest, seconds: seconds / 2 });
});

test('nobody goes around a district because a trayecto comes back along the same street', () => {
  const at = (east: number, north: number) => ({
    lat: 9.6 + north / 111_195,
    lng: -63.2 + east / 109_630,
  });
  const line = [at(0, 0), at(0, 3000), at(2000, 3000), at(2000, 4000), at(10, 4000), at(10, 0)];
  const original = { ...DIRECTIONS[0]! };
  Object.assign(DIRECTIONS[0]!, { line });
  const walk = walkingWay(at(0, 1500), at(12, 1540));
  const drive = drivingWay(life, at(0, 1500), at(10, 500));
  const detour = detourTo(life, [at(-40, 0), at(-40, 3000)], at(40, 1500));
  Object.assign(DIRECTIONS[0]!, original);
  expect(walk.meters).toBeLessThan(60);
  expect(drive.meters).toBeCloseTo(1000, -1);
  expect(detour.meters).toBeLessThan(170);
});
