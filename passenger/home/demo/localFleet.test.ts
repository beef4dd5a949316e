import type { PublishedRoute } from '@/domain/corridors';

import { demoCourses, demoUnits, initialDemo, pointAt } from './demoCourses';
import { firstDriven, fleetStateAt } from './localFleet';

const HERE = { latitude: 0, longitude: 0 };
const METERS_PER_DEGREE = 111_195;
/** A line that runs straight north for `meters`. */
const line = (meters: number) =>
  JSON.stringify([
    [0, 0],
    [0, 0],
    [meters / METERS_PER_DEGREE, 0],
  ]);
const routeWith = (directions: [string, 'IDA' | 'VUELTA', number, string?][]) =>
  ({
    id: 'r',
    name: 'Centro – Tipuro',
    directions: directions.map(([id, direction, meters, toward]) => {
      return { id, direction, toward, polyline: line(meters) };
    }),
  }) as unknown as PublishedRoute;
const coursesOf = (...directions: [string, 'IDA' | 'VUELTA', number, string?][]) =>
  demoCourses(routeWith(directions), HERE);

test('each direction uses the first of its lines that is long enough', () => {
  const found = coursesOf(['short', 'IDA', 99], ['out', 'IDA', 100.1], ['back', 'VUELTA', 500]);
  expect(found.map(({ id, label, slot }) => [id, label, slot])).toEqual([
    ['published:out', 'Hacia Tipuro', 0],
    ['published:back', 'Hacia Centro', 2],
  ]);
  expect(demoCourses(routeWith([['out', 'IDA', 500]]), { latitude: NaN, longitude: 0 })).toEqual(
    [],
  );
});

test('the vehicles of a course move by the clock alone, and start again at its end', () => {
  const [course] = coursesOf(['out', 'IDA', 5000]);
  if (!course) throw new Error('No course');
  const at = (seconds: number, changes = {}) =>
    fleetStateAt({ ...course, ...changes }, seconds * 1000, 0).offsets.map(Math.round);
  expect(at(60, { demoSpeed: 36 })).toEqual([1500, 4000]);
  expect(at(60)).toEqual([1300, 4000]);
  expect(at(-60)).toEqual([900, 3400]);
  expect(at(170, { demoSpeed: 36 })).toEqual([2600, 100]);
});

test('simulated vehicles have the same form as real ones', () => {
  const [course] = coursesOf(['back', 'VUELTA', 1000, 'Centro, Maturín']);
  if (!course) throw new Error('No course');
  const [first, second] = demoUnits({ ...course, demoSeats: 0 }, initialDemo(course, 0));
  expect(first).toMatchObject({
    id: 'demo-kelto-3',
    code: 'DEMO-03',
    toward: 'Centro',
    targetZoneId: 'demo:published:back',
    heading: 0,
    seatsAvailable: 0,
    comfort: 'AIR',
  });
  expect(second).toMatchObject({ id: 'demo-kelto-4', comfort: 'NO_AIR' });
  const { path, offsets } = course;
  expect(pointAt(path, offsets, 9999)).toMatchObject(path.at(-1) ?? {});
  expect(pointAt(path, offsets, -1)).toMatchObject(path[0] ?? {});
});

test('a trial run without a start time keeps the time when it was first seen', () => {
  const [course] = coursesOf(['out', 'IDA', 5000]);
  if (!course) throw new Error('No course');
  expect([firstDriven('a:1', course, 100), firstDriven('a:1', course, 900)]).toEqual([100, 100]);
  expect(firstDriven('a:2', course, 900)).toBe(900);
});
