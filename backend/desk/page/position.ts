import { pointOf, TOWN_CENTER } from '@/domain/coordinates';
import { distanceMeters, nearestOnLine } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';
import type { RideRequest } from '@/domain/rides';

import { directionsOf, TRAYECTOS } from '../../town/trayectos';
import { advance, turnRound } from './journey';
import type { Course } from './journey';
import { controls, onStart } from './phone';
import { askAsPhone } from './service';
import { followRide, walkToLine } from './walk';
import type { Walk } from './walk';

export type Pace = 'still' | 'walking' | 'driving';

interface Position {
  point: Point;
  pace: Pace;
  /** The line that a moving phone follows. */
  trayectoId: string;
}

const METERS_PER_SECOND: Record<Pace, number> = { still: 0, walking: 1.3, driving: 8.5 };
const FIX_MS = 1000;
const KEY = 'desk.position';

const changed = new EventTarget();
const stored = localStorage.getItem(KEY);
let current: Position = stored
  ? (JSON.parse(stored) as Position)
  : { point: pointOf(TOWN_CENTER), pace: 'still', trayectoId: TRAYECTOS[0]?.id ?? '' };
let course: Course | null = null;
let walk: Walk | null = null;
/** The passenger's current ride, which decides where the phone walks. */
let ride: RideRequest | null = null;
let heading: number | null = null;
let speed = 0;
let lastFixAt = Date.now();

/** Where the phone is and how it moves, for the groups of the control and for the map. */
export const position = {
  current: () => current,

  change(change: Partial<Position>) {
    current = { ...current, ...change };
    if (change.point || change.trayectoId) course = null;
    walk = null;
    if (change.pace) {
      ride = null;
      speed = METERS_PER_SECOND[change.pace];
    }
    report();
  },

  turnRound() {
    const ways = waysOf(current);
    if (course && ways) course = turnRound(ways, course);
  },

  onChange: (listener: () => void) => changed.addEventListener('change', listener),
};

function move() {
  const now = Date.now();
  // Browsers slow down the timers of a hidden page. The phone then takes longer steps.
  const seconds = (now - lastFixAt) / 1000;
  lastFixAt = now;
  const before = current.point;
  const meters = METERS_PER_SECOND[current.pace] * seconds;
  if (current.pace === 'walking') goOnFoot(meters);
  else if (current.pace === 'driving') followLine(meters);
  speed = distanceMeters(before, current.point) / seconds;
  report();
}

function goOnFoot(meters: number) {
  const line = TRAYECTOS.find(({ id }) => id === current.trayectoId)?.line ?? [];
  const isOnLine = course !== null && !ride;
  const step = ride
    ? followRide(current.point, ride, walk, meters)
    : !isOnLine && walkToLine(current.point, line, walk, meters);
  if (!step) {
    followLine(meters);
    return;
  }
  ({ heading, walk } = step);
  course = null;
  current = { ...current, point: step.point };
}

function waysOf({ trayectoId }: Position) {
  const [there, back] = directionsOf(trayectoId);
  return there && back && ([there.line, back.line] as const);
}

function followLine(meters: number) {
  const ways = waysOf(current);
  if (!ways) return;
  course ??= { way: 0, alongMeters: nearestOnLine(ways[0], current.point).alongMeters };
  const next = advance(ways, course, meters);
  ({ course, heading } = next);
  current = { ...current, point: next.point };
}

async function lookForRide() {
  if (current.pace !== 'walking') return;
  const wasAboard = ride?.status === 'PICKED_UP';
  ride = await askAsPhone<RideRequest>('/client/ride-requests/active').catch(() => ride);
  // After the drop-off, the passenger is where they wanted to be, so the phone stands still.
  if (wasAboard && !ride) position.change({ pace: 'still' });
}

function report() {
  // The browser build reads the position from here, in its own window.
  localStorage.setItem(KEY, JSON.stringify({ ...current, speed, heading }));
  changed.dispatchEvent(new Event('change'));
  const { point, pace } = current;
  void controls('location')?.moveTo({
    latitude: point.lat,
    longitude: point.lng,
    speed,
    heading: pace === 'still' ? null : heading,
  });
}

onStart(report);
setInterval(move, FIX_MS);
setInterval(() => void lookForRide(), FIX_MS);
