import type { Sessions } from '../accounts/sessions';
import type { Api } from '../http/server';
import type { World } from '../world';
import type { Unit, Workday } from './unit';

/**
 * Which of the driver's phones is in the vehicle: another one may lie at home, signed in to the same account
 * and telling where it is.
 */

const SILENT_MS = 30_000;
/** What an open app tells of the unit by itself: where it is, and that it lacks its journey. */
const WITHOUT_DRIVER = /\/(heartbeat|location|kelto-journey)$/;

export function takeWheel(world: World, unit: Unit, sessionId: string): void {
  const { workday } = unit;
  if (!workday || workday.sessionId === sessionId) return;
  world.units.update(unit, { workday: { ...workday, sessionId } });
}

/** Whoever does something on the road sits at the wheel. Before it is done: it may hang on the place. */
export function followDeeds(api: Api, world: World): void {
  api.addHook('preHandler', async ({ method, routeOptions, params, account, sessionId }) => {
    const { url = '' } = routeOptions;
    const isDeed = method !== 'GET' && url.includes('/driver/units/:unitId/');
    if (!isDeed || WITHOUT_DRIVER.test(url)) return;
    const unit = world.units.get((params as { unitId: string }).unitId);
    if (unit?.driverId === account.id) takeWheel(world, unit, sessionId);
  });
}

interface Parts {
  world: World;
  sessions: Pick<Sessions, 'isAlive' | 'beganAt'>;
}

interface Opened {
  sessionId: string;
  openedAt: number;
}

/** Who merely opens the road drives when nothing has been heard since of the phone that did. */
export function openRoad(
  { world, sessions }: Parts,
  unit: Unit,
  { sessionId, openedAt }: Opened,
): void {
  const driving = unit.workday?.sessionId;
  if (!driving || driving === sessionId) return;
  if (isSilentSince(world, driving, openedAt) || !sessions.isAlive(driving)) {
    takeWheel(world, unit, sessionId);
  }
}

/**
 * So does who has signed in since and tells a place, without opening the road: their former session may have
 * ended, or their phone broken. A phone that lies at home was signed in before.
 */
export function followNewSession({ world, sessions }: Parts, unit: Unit, sessionId: string): void {
  const driving = unit.workday?.sessionId;
  if (!driving || driving === sessionId) return;
  if (isSilentSince(world, driving, sessions.beganAt(sessionId))) {
    takeWheel(world, unit, sessionId);
  }
}

function isSilentSince({ presence, clock }: World, sessionId: string, since: number): boolean {
  const heardAt = presence.heardAt(sessionId) ?? presence.since;
  return clock.now() - heardAt >= SILENT_MS && since >= heardAt;
}

interface Teller {
  /** Of the phone; the service itself has none. */
  sessionId?: string;
  /** Only the one that began the day tells a place, and is allowed nothing before that has counted. */
  isBrowser?: boolean;
}

/** Whether a place tells where the vehicle is. */
export const isAtWheel = (
  { sessionId }: Pick<Workday, 'sessionId'>,
  { isBrowser, ...teller }: Teller,
): boolean =>
  isBrowser === true || !teller.sessionId || !sessionId || teller.sessionId === sessionId;
