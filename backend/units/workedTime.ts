import { dayStart, scheduleDay } from '@/domain/venezuelaTime';

import type { World } from '../world';
import { driverHeardAt } from './lastSeen';
import type { Unit, Workday } from './unit';

const CHECK_MS = 60_000;
/** Of a driver who is at work something is heard within this time. */
const LONGEST_MS = 2 * 60 * 60_000;

/** The times since the last change in which the unit worked: neither a break nor a long silence counts. */
function workedSince({ paused, changedAt, silences }: Workday, at: number) {
  if (paused) return [];
  const times = [];
  let from = changedAt;
  for (const silence of silences) {
    times.push({ from, until: Math.min(silence.from, at) });
    from = Math.max(from, silence.until ?? at);
  }
  return [...times, { from, until: at }].filter(({ from, until }) => from < until);
}

export const activeMs = (workday: Workday, at: number): number =>
  workedSince(workday, at).reduce((sum, { from, until }) => sum + until - from, workday.activeMs);

/** How long the unit has worked on each day. */
export function activeMsOfDay(workday: Workday, at: number): Workday['activeMsOfDay'] {
  const ofDay = { ...workday.activeMsOfDay };
  for (const time of workedSince(workday, at)) {
    for (let { from } = time; from < time.until;) {
      const until = Math.min(time.until, dayStart(from, -1));
      const day = scheduleDay(from);
      ofDay[day] = (ofDay[day] ?? 0) + until - from;
      from = until;
    }
  }
  return ofDay;
}

/**
 * A day that nobody ended isn't worked through: its phone falls silent, and is heard again after a weekend.
 * Noted while it lasts, since the call that ends the day is a sign of life itself.
 */
export function noteSilences(world: World): void {
  const look = () => world.units.all().forEach((unit) => noteSilence(world, unit));
  // The service may have been away, too.
  look();
  world.clock.every(CHECK_MS, look);
}

function noteSilence(world: World, unit: Unit): void {
  const { workday } = unit;
  if (!workday || world.vehicles.has(unit.id)) return;
  const now = world.clock.now();
  const toldAt = workday.motion.lastPlace?.at ?? workday.startedAt;
  const heardAt = Math.max(toldAt, driverHeardAt(world, unit) ?? 0);
  const isSilent = now - heardAt > LONGEST_MS;
  const last = workday.silences.at(-1);
  const isNoted = last?.until === null;
  if (isSilent === isNoted) return;
  const silences = isSilent
    ? [...workday.silences, { from: heardAt, until: null }]
    : workday.silences.map((each) => (each === last ? { ...each, until: now } : each));
  world.units.update(unit, { workday: { ...workday, silences } });
}
