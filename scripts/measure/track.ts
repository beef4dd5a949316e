import { TRAYECTOS } from '@/backend/town/trayectos';
import type { Fix } from '@/device/location/types';
import { between, distanceMeters, type Point } from '@/domain/geometry';

type Reading = Omit<Fix, 'timestamp'>;

const HOUR_S = 3600;
const METERS_PER_DEGREE = 111_195;

/** What a van encounters: people at its stops, and sometimes a red light or a queue. */
const STOP_EVERY_METERS = 450;
const CRUISE_MS = 9;
const GAIN_MS = 1.1;

/** An hour of driving back and forth, with one reading per second. */
export function drive(): Reading[] {
  const random = seeded(7);
  const error = receiverError(random);
  const line = TRAYECTOS[0]?.line ?? [];
  const road = [...line, ...line.toReversed()];
  const readings: Reading[] = [];
  let speed = 0;
  let along = 0;
  let nextStop = STOP_EVERY_METERS;
  let waits = 0;
  while (readings.length < HOUR_S) {
    const left = nextStop - along;
    if (waits > 0) {
      waits -= 1;
      speed = 0;
    } else if (left < 2) {
      waits = 15 + Math.round(random() * 30);
      nextStop += STOP_EVERY_METERS * (0.6 + random() * 0.8);
    } else {
      speed = Math.min(CRUISE_MS, speed + GAIN_MS, Math.max(1, Math.sqrt(2 * GAIN_MS * left)));
    }
    along += speed;
    readings.push(reading(error(placeOn(road, along)), speed));
  }
  return readings;
}

/** An hour at the kerb. The readings still change, since the receiver's error does. */
export function park(): Reading[] {
  const error = receiverError(seeded(11));
  const place = TRAYECTOS[0]?.line[0] ?? { lat: 0, lng: 0 };
  return Array.from({ length: HOUR_S }, () => reading(error(place), 0));
}

const reading = ({ lat, lng }: Point, speed: number): Reading => ({
  latitude: lat,
  longitude: lng,
  speed,
  heading: null,
  accuracy: 6,
});

/** Goes round and round, as units do on their trayecto. */
function placeOn(road: readonly Point[], along: number): Point {
  const length = road.slice(1).reduce((sum, point, at) => sum + gap(road[at], point), 0);
  let rest = along % length;
  for (let at = 1; at < road.length; at += 1) {
    const [from, to] = [road[at - 1], road[at]];
    const step = gap(from, to);
    if (from && to && step > 0 && rest <= step) return between(from, to, rest / step);
    rest -= step;
  }
  return road.at(-1) ?? { lat: 0, lng: 0 };
}

const gap = (from?: Point, to?: Point) => (from && to ? distanceMeters(from, to) : 0);

/**
 * An error of a few metres that changes within a minute or two, as between houses. So consecutive
 * readings are wrong in the same way.
 */
function receiverError(random: () => number) {
  const SIZE_METERS = 4;
  const MEMORY = 1 - 1 / 60;
  const news = SIZE_METERS * Math.sqrt(1 - MEMORY ** 2);
  let [north, east] = [0, 0];
  return ({ lat, lng }: Point): Point => {
    north = north * MEMORY + news * gaussian(random);
    east = east * MEMORY + news * gaussian(random);
    return { lat: lat + north / METERS_PER_DEGREE, lng: lng + east / METERS_PER_DEGREE };
  };
}

const gaussian = (random: () => number) =>
  Math.sqrt(-2 * Math.log(1 - random())) * Math.cos(2 * Math.PI * random());

/** Makes the hour the same in every run. */
function seeded(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state * 48_271) % 2_147_483_647;
    return state / 2_147_483_647;
  };
}
