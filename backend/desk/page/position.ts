import { nearestOnLine } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';

import { TRAYECTOS } from '../../town/trayectos';
import { advance } from './journey';
import type { Course } from './journey';
import { controls, onStart } from './phone';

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
  : { point: { lat: 9.7509, lng: -63.1766 }, pace: 'still', trayectoId: TRAYECTOS[0]?.id ?? '' };
let course: Course | null = null;
let heading: number | null = null;
let lastFixAt = Date.now();

/** Where the phone is and how it moves: the groups of the control and the map share it. */
export const position = {
  current: () => current,

  change(change: Partial<Position>) {
    current = { ...current, ...change };
    if (change.point || change.trayectoId) course = null;
    report();
  },

  turnRound() {
    if (course) course = { ...course, direction: course.direction === 1 ? -1 : 1 };
  },

  onChange: (listener: () => void) => changed.addEventListener('change', listener),
};

function move() {
  const now = Date.now();
  // A browser slows down the clocks of a hidden page: the phone then takes longer steps.
  const meters = (METERS_PER_SECOND[current.pace] * (now - lastFixAt)) / 1000;
  lastFixAt = now;
  const line = TRAYECTOS.find(({ id }) => id === current.trayectoId)?.line;
  if (line && current.pace !== 'still') {
    course ??= { alongMeters: nearestOnLine(line, current.point).alongMeters, direction: 1 };
    const next = advance(line, course, meters);
    ({ course, heading } = next);
    current = { ...current, point: next.point };
  }
  report();
}

function report() {
  localStorage.setItem(KEY, JSON.stringify(current));
  changed.dispatchEvent(new Event('change'));
  const { point, pace } = current;
  void controls('location')?.moveTo({
    latitude: point.lat,
    longitude: point.lng,
    speed: METERS_PER_SECOND[pace],
    heading: pace === 'still' ? null : heading,
  });
}

onStart(report);
setInterval(move, FIX_MS);
