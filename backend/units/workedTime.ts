import { dayStart, scheduleDay } from '@/domain/venezuelaTime';

import type { World } from '../world';
import { driverHeardAt } from './lastSeen';
import type { Unit, Workday } from './unit';

const CHECK_MS = 60_000;
/** While drivers are at work, there is contact with them at least this often. */
const LONGEST_MS = 2 * 60 * 60_000;

/**
 * The times since the last change in which the unit worked. Breaks and long silences don't count.
 */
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
 * Notes long times without contact during a workday, so that they don't count as work. Some drivers
 * never end their workday, and are only heard from again after a weekend. This is noted while it
 * lasts, because the call that ends the workday is itself a contact.
 */
export function noteSilences(world: World): void {
  const look = () => world.units.all().forEach((unit) => noteSilence(world, unit));
  // Look at once, since the service may have been down, too.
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
