import { distanceMeters } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';

import type { Sessions } from '../accounts/sessions';
import type { Api } from '../http/server';
import type { World } from '../world';
import { tellsNearby } from './accuracy';
import type { Unit, Workday } from './unit';

/**
 * Decides which of the driver's phones is in the vehicle. Another one may be at home, signed in to
 * the same account and sending its own position.
 */

const SILENT_MS = 30_000;
/** Further than a phone seems to move while it lies still. */
const MOVED_METERS = 300;
/**
 * How far a vehicle drives before it is noticed that one of the two phones in it has gone silent.
 */
const WITH_VEHICLE_METERS = 1000;
/**
 * Calls that an open app makes without an action of its driver, to send the unit's position or to
 * start a missing journey.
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
 * The phone on which somebody acts for a unit counts as the one in the vehicle. This is decided
 * before the action runs, because that may depend on the vehicle's position.
 */
export function followActions(api: Api, world: World): void {
  api.addHook('preHandler', async ({ method, routeOptions, params, account, sessionId }) => {
    const { url = '' } = routeOptions;
    const isAction = method !== 'GET' && url.includes('/driver/units/:unitId/');
    if (!isAction || WITHOUT_DRIVER.test(url)) return;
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
 * Called whenever an open operation screen loads its offers. Its phone takes over if there has been
 * no contact since the screen was opened with the phone in the vehicle, which may be broken, or if
 * that one's session has ended. The phone in the vehicle may also just be resting while somebody at
 * home looks where the vehicle is. It then takes over again as soon as it drives on.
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
 * Called when a phone sends its position. A phone also takes over if it was near the vehicle and
 * has signed in or driven on since, because the previous one may be broken, or may have been left
 * behind. A phone that signs in or moves about somewhere else doesn't take over, since the one in
 * the vehicle may just be resting, unless that one's session has ended.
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
  // If the other session has ended, one position is enough, because a parked phone sends only one.
  const goesOn = sessions.isAlive(driving)
    ? isSilentSince(world, driving, beganAt) && isWithVehicle(world, unit, told)
    : beganAt >= heardAtOf(world, driving);
  if (goesOn || hasDrivenOn(world, unit, driving, told)) takeWheel(world, unit, sessionId);
}

/**
 * Once the phone that opened the operation screen drives on, it is certainly the one in the
 * vehicle.
 */
function forgetFormer(world: World, unit: Unit, { lat, lng, accuracy = null }: Told): void {
  const former = world.formerPhones.get(unit.id);
  if (!former || !tellsNearby({ accuracy })) return;
  const { otherFrom = { lat, lng } } = former;
  if (isApart(otherFrom, { lat, lng })) world.formerPhones.delete(unit.id);
  else world.formerPhones.set(unit.id, { ...former, otherFrom });
}

function hasDrivenOn(world: World, unit: Unit, driving: string, told: Told): boolean {
  const { sessionId, lat, lng, accuracy = null } = told;
  // A phone that has just woken up may report a place kilometres away. Measured from there, it
  // would never have driven on.
  if (!tellsNearby({ accuracy })) return false;
  const last = world.otherPhones.get(unit.id);
  const vehicle = world.fixes.get(unit.id);
  const isFormer = world.formerPhones.get(unit.id)?.sessionId === sessionId;
  // The phone that counts as being in the vehicle may be broken. It may also be a browser in which
  // the workday began, and which shows the operation screen at home all day. The vehicle then seems
  // to stand there.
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

/**
 * Whether a phone's position is that of the vehicle. Positions from the service itself have no
 * session, and always count.
 */
export const isAtWheel = (
  { sessionId }: Pick<Workday, 'sessionId'>,
  teller: { sessionId?: string },
): boolean => !teller.sessionId || !sessionId || teller.sessionId === sessionId;
