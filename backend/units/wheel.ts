import { distanceMeters } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';

import type { Sessions } from '../accounts/sessions';
import type { Api } from '../http/server';
import type { World } from '../world';
import { tellsNearby } from './accuracy';
import type { Unit, Workday } from './unit';

/**
 * Which of the driver's phones is in the vehicle: another one may lie at home, signed in to the same account
 * and telling where it is.
 */

const SILENT_MS = 30_000;
/** Further than a phone that lies somewhere seems to move. */
const MOVED_METERS = 300;
/** As far as a vehicle drives until the silence of one of the two phones in it is noticed. */
const WITH_VEHICLE_METERS = 1000;
/**
 * Calls that an open app makes without its driver: they tell where the unit is, or that it lacks its journey.
 */
const WITHOUT_DRIVER = /\/(heartbeat|location|kelto-journey)$/;

export function takeWheel(world: World, unit: Unit, sessionId: string): void {
  const { workday } = unit;
  if (!workday || workday.sessionId === sessionId) return;
  world.units.update(unit, { workday: { ...workday, sessionId } });
}

/**
 * The phone with which somebody acts for a unit is taken to be in the vehicle. That is settled before the
 * deed, which may depend on the vehicle's place.
 */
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

/**
 * A phone that merely opens the operation takes over when nothing has been heard since of the one in the
 * vehicle.
 */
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

interface Told extends Point {
  sessionId: string;
  accuracy?: number | null;
}

/**
 * So does a phone that only tells its place, when it was with the vehicle and has signed in or driven on
 * since: the other one may be broken, or have stayed behind. One that signs in or moves about elsewhere doesn't,
 * since the driver's phone may just be resting, unless the session of that one has ended.
 */
export function followPhone({ world, sessions }: Parts, unit: Unit, told: Told): void {
  const driving = unit.workday?.sessionId;
  const { sessionId } = told;
  if (!driving || driving === sessionId) return;
  const beganAt = sessions.beganAt(sessionId);
  // After the end of the other session once is enough: a parked phone tells its place only once.
  const goesOn = sessions.isAlive(driving)
    ? isSilentSince(world, driving, beganAt) && isWithVehicle(world, unit, told)
    : beganAt >= heardAtOf(world, driving);
  if (goesOn || hasDrivenOn(world, unit, driving, told)) takeWheel(world, unit, sessionId);
}

function hasDrivenOn(world: World, unit: Unit, driving: string, told: Told): boolean {
  const { sessionId, lat, lng, accuracy = null } = told;
  // One that has just woken may think that it is kilometres away: from there it would never have driven on.
  if (!tellsNearby({ accuracy })) return false;
  const last = world.otherPhones.get(unit.id);
  const vehicle = world.fixes.get(unit.id);
  const isLeft = isSilentSince(world, driving) || isOnRoad(world, sessionId, driving);
  // A day may have begun in a browser that stays open at home: the vehicle seems to stand there.
  const mayBeLeft =
    isRoadOpen(world, sessionId) && !!last?.vehicle && !!vehicle && !isApart(last.vehicle, vehicle);
  if (last?.sessionId !== sessionId || !(isLeft || mayBeLeft)) {
    world.otherPhones.set(unit.id, { sessionId, lat, lng, vehicle });
    return false;
  }
  const isGone = isLeft || (!!vehicle && isApart(vehicle, told));
  return isApart(last, told) && isGone && isWithVehicle(world, unit, last);
}

const isApart = (one: Point, other: Point) => distanceMeters(one, other) > MOVED_METERS;

const isRoadOpen = ({ operationScreens, clock }: World, sessionId: string): boolean =>
  clock.now() - (operationScreens.get(sessionId)?.readAt ?? -Infinity) < SILENT_MS;

/** Whether the operation is open on this phone and not on the other, where the day may have begun. */
const isOnRoad = (world: World, sessionId: string, other: string): boolean =>
  isRoadOpen(world, sessionId) && !isRoadOpen(world, other);

function isWithVehicle({ fixes }: World, { id }: Unit, place: Point): boolean {
  const vehicle = fixes.get(id);
  return vehicle !== undefined && distanceMeters(vehicle, place) <= WITH_VEHICLE_METERS;
}

const heardAtOf = ({ presence }: World, sessionId: string): number =>
  presence.heardAt(sessionId) ?? presence.since;

function isSilentSince(world: World, sessionId: string, since = Infinity): boolean {
  const heardAt = heardAtOf(world, sessionId);
  return world.clock.now() - heardAt >= SILENT_MS && since >= heardAt;
}

/** Whether a phone's place tells where the vehicle is. The service itself has no session. */
export const isAtWheel = (
  { sessionId }: Pick<Workday, 'sessionId'>,
  teller: { sessionId?: string },
): boolean => !teller.sessionId || !sessionId || teller.sessionId === sessionId;
