import { between, distanceMeters, nearestOnLine, stretchOf } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';

import { lineFrom } from '../town/pointText';
import { ROADS } from '../town/trayectos';
import { PLACES, pointOf } from './places';
import type { TownPlace } from './places';
import type { Feature } from './script/styleRules';

export interface Drawn {
  feature: Feature;
  name?: string;
  /** The last point of an area is joined to its first. */
  shape: 'point' | 'lines' | 'area';
  lines: Point[][];
}

const RIVER = lineFrom(
  '9.7700,-63.2600 9.7662,-63.2420 9.7690,-63.2260 9.7652,-63.2120 9.7688,-63.1990 9.7668,-63.1880 9.7688,-63.1790 9.7640,-63.1700 9.7618,-63.1600 9.7642,-63.1480 9.7600,-63.1350 9.7625,-63.1200',
);
const RIVER_METERS = 55;
const BANK_METERS = 90;

/** The green ground around some places: half its width and half its height in metres. */
const GREEN: Record<string, [east: number, north: number]> = {
  'Parque La Guaricha': [170, 130],
  'Plaza Bolívar': [55, 55],
  'Plaza El Indio': [60, 45],
  'Estadio Monumental': [150, 110],
  'Universidad de Oriente': [280, 200],
};

const BLOCK_METERS = 125;
const SAME_ROAD_METERS = 40;
const WIDE_EVERY = 4;
const LEAST_DENSITY = 0.25;
const METERS_PER_DEGREE = 111_195;
const NARROWING = Math.cos((9.75 * Math.PI) / 180);

const places = (kind: TownPlace['kind']) => PLACES.filter((place) => place.kind === kind);

const MIDDLES = places('neighborhood').map(pointOf);

/** Every eighth point is enough to tell how far houses stand from a main road. */
const MAIN_ROADS = ROADS.map(({ line: road }) =>
  road.filter((_, index) => index % 8 === 0 || index === road.length - 1),
);

/** Everything that the map shows, in the order in which it is drawn. */
export function town(): Drawn[] {
  return [
    ...places('point_of_interest')
      .filter(({ name }) => GREEN[name])
      .map((place) => ({
        feature: 'poi.park' as const,
        name: place.name,
        shape: 'area' as const,
        lines: [around(pointOf(place), GREEN[place.name] ?? [0, 0])],
      })),
    { feature: 'water', name: 'Río Guarapiche', shape: 'area', lines: [banks(RIVER)] },
    ...blocks(),
    ...places('route').map((street) => ({
      feature: 'road.arterial' as const,
      name: street.name,
      shape: 'lines' as const,
      lines: [courseOf(street)],
    })),
    { feature: 'road.highway', shape: 'lines', lines: ROADS.map((road) => [...road.line]) },
    ...places('point_of_interest')
      .filter(({ name }) => !GREEN[name])
      .map((place) => named('poi', place)),
    ...places('neighborhood').map((place) => named('administrative.neighborhood', place)),
    {
      feature: 'administrative.locality',
      name: 'Maturín',
      shape: 'point',
      lines: [[{ lat: 9.7475, lng: -63.1766 }]],
    },
  ];
}

/**
 * The course of a street. The table only has a few of its points, so a street that is part of a
 * main road takes the bends from there.
 */
function courseOf({ line: course }: TownPlace): Point[] {
  for (const { line: road } of ROADS) {
    const feet = course.map((point) => nearestOnLine(road, point));
    const [first, last] = [feet[0], feet.at(-1)];
    if (first && last && feet.every(({ offMeters }) => offMeters < SAME_ROAD_METERS)) {
      return stretchOf(road, first.alongMeters, last.alongMeters);
    }
  }
  return course;
}

const named = (feature: Feature, place: TownPlace): Drawn => ({
  feature,
  name: place.name,
  shape: 'point',
  lines: [[pointOf(place)]],
});

const moved = ({ lat, lng }: Point, east: number, north: number): Point => ({
  lat: lat + north / METERS_PER_DEGREE,
  lng: lng + east / METERS_PER_DEGREE / NARROWING,
});

const around = (middle: Point, [east, north]: [number, number]) => [
  moved(middle, -east, -north),
  moved(middle, east, -north),
  moved(middle, east, north),
  moved(middle, -east, north),
];

function banks(course: Point[]): Point[] {
  const soft = softened(softened(softened(course)));
  const side = (meters: number) => soft.map((point) => moved(point, 0, meters));
  return [...side(RIVER_METERS / 2), ...side(-RIVER_METERS / 2).reverse()];
}

/** The same line with each corner cut off. */
function softened(course: Point[]): Point[] {
  return course.slice(1).flatMap((b, index) => {
    const a = course[index] ?? b;
    return [between(a, b, 0.25), between(a, b, 0.75)];
  });
}

/** Streets around the blocks, every fourth of them a wide one. None crosses the river. */
function blocks(): Drawn[] {
  const narrow: Point[][] = [];
  const wide: Point[][] = [];
  const [south, north, west, east] = [9.7, 9.805, -63.245, -63.13];
  const up = BLOCK_METERS / METERS_PER_DEGREE;
  const right = up / NARROWING;
  const lngs = steps(west, east, right);
  const rows = steps(south, north, up).map((lat) => lngs.map((lng) => ({ lat, lng })));
  const columns = lngs.map((_, index) => rows.flatMap((row) => row[index] ?? []));
  const builtUp = new Set(rows.flat().filter(isBuiltUp));
  for (const streets of [columns, rows]) {
    streets.forEach((course, index) =>
      (index % WIDE_EVERY === 0 ? wide : narrow).push(
        ...stretches(course, (point) => builtUp.has(point)),
      ),
    );
  }
  return [
    { feature: 'road.local', shape: 'lines', lines: narrow },
    { feature: 'road.arterial', shape: 'lines', lines: wide },
  ];
}

const steps = (from: number, to: number, step: number) =>
  Array.from({ length: Math.ceil((to - from) / step) }, (_, index) => from + index * step);

/**
 * Whether there are houses at this point. They are around the neighbourhoods and, fewer of them,
 * along the main roads.
 */
function isBuiltUp(point: Point): boolean {
  const near = (meters: number, reach: number) => Math.exp(-((meters / reach) ** 2));
  let density = 0;
  for (const middle of MIDDLES) density += near(distanceMeters(middle, point), 1000);
  for (const road of MAIN_ROADS) {
    if (density > LEAST_DENSITY) break;
    density += near(nearestOnLine(road, point).offMeters, 800) / 2;
  }
  return density > LEAST_DENSITY && nearestOnLine(RIVER, point).offMeters >= BANK_METERS;
}

/** The parts of a straight course where `isIn` is true, each as its two ends. */
function stretches(course: Point[], isIn: (point: Point) => boolean): Point[][] {
  const found: Point[][] = [];
  let first: Point | null = null;
  let last: Point | null = null;
  for (const point of [...course, null]) {
    if (point && isIn(point)) {
      first ??= point;
      last = point;
    } else {
      if (first && last && first !== last) found.push([first, last]);
      first = null;
    }
  }
  return found;
}
