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
  world.formerPhones.delete(unit.id);
  if (!workday || workday.sessionId === sessionId) return;
  world.otherPhones.delete(unit.id);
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
 * A phone that merely opens the operation takes over when nothing has been heard since of the one in the vehicle,
 * which may be broken. It may also just be resting, while somebody at home looks where it is: then it takes the
 * vehicle back as soon as it drives on.
 */
export function openOperation(
  { world, sessions }: Parts,
  unit: Unit,
  { sessionId, openedAt }: Opened,
): void {
  const driving = unit.workday?.sessionId;
  if (!driving || driving === sessionId) return;
  if (!isSilentSince(world, driving, openedAt) && sessions.isAlive(driving)) return;
  const former = world.formerPhones.get(unit.id)?.sessionId ?? driving;
  takeWheel(world, unit, sessionId);
  if (former !== sessionId) world.formerPhones.set(unit.id, { sessionId: former });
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
  if (!driving) return;
  if (driving === sessionId) {
    forgetFormer(world, unit, told);
    return;
  }
  const beganAt = sessions.beganAt(sessionId);
  // After the end of the other session once is enough: a parked phone tells its place only once.
  const goesOn = sessions.isAlive(driving)
    ? isSilentSince(world, driving, beganAt) && isWithVehicle(world, unit, told)
    : beganAt >= heardAtOf(world, driving);
  if (goesOn || hasDrivenOn(world, unit, driving, told)) takeWheel(world, unit, sessionId);
}

/** Once the phone on which the operation was opened drives on itself, it is surely the one in the vehicle. */
function forgetFormer(world: World, unit: Unit, { lat, lng, accuracy = null }: Told): void {
  const former = world.formerPhones.get(unit.id);
  if (!former || !tellsNearby({ accuracy })) return;
  const { otherFrom = { lat, lng } } = former;
  if (isApart(otherFrom, { lat, lng })) world.formerPhones.delete(unit.id);
  else world.formerPhones.set(unit.id, { ...former, otherFrom });
}

function hasDrivenOn(world: World, unit: Unit, driving: string, told: Told): boolean {
  const { sessionId, lat, lng, accuracy = null } = told;
  // One that has just woken may think that it is kilometres away: from there it would never have driven on.
  if (!tellsNearby({ accuracy })) return false;
  const last = world.otherPhones.get(unit.id);
  const vehicle = world.fixes.get(unit.id);
  const isFormer = world.formerPhones.get(unit.id)?.sessionId === sessionId;
  // The other one may be broken. It may also be a browser in which the day began, and which shows the operation at
  // home all day: then the vehicle seems to stand there.
  const mayBeLeft = isSilentSince(world, driving) || isOperationOpen(world, sessionId);
  const stands = !!last?.vehicle && !!vehicle && !isApart(last.vehicle, vehicle);
  if (last?.sessionId !== sessionId || !(isFormer || (mayBeLeft && stands))) {
    world.otherPhones.set(unit.id, { sessionId, lat, lng, vehicle });
    return false;
  }
  const hasLeft = stands && isApart(vehicle, told) && isWithVehicle(world, unit, last);
  return isApart(last, told) && (isFormer || hasLeft);
}

const isApart = (one: Point, other: Point) => distanceMeters(one, other) > MOVED_METERS;

const isOperationOpen = ({ operationScreens, clock }: World, sessionId: string): boolean =>
  clock.now() - (operationScreens.get(sessionId)?.readAt ?? -Infinity) < SILENT_MS;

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
