import type { Point } from '@/domain/geometry';

import type { Account } from '../accounts/account';
import { placeOnLine } from '../town/onLine';
import { directionToZone, TRAYECTOS } from '../town/trayectos';
import type { Trayecto } from '../town/trayectos';
import { isServed } from '../units/workdays';
import type { World } from '../world';
import { interestOf } from './following';
import type { Sighting } from './sight';

/** Trayectos whose distances differ by less than this use the same street. */
const SAME_STREET_METERS = 45;
/** People walk this far, rather than wait at a trayecto where nobody works. */
const SHORT_WALK_METERS = 1000;
/** Positions change a little all the time, which is no reason to show another trayecto. */
const SLACK_METERS = 60;
/** An open home asks every 12 seconds. After this time, it has been closed. */
const OPEN_MS = 60_000;

export const metersTo = ({ line, wayBack }: Trayecto, point: Point): number =>
  Math.min(...[line, wayBack ?? line].map((way) => placeOnLine(way, point).offMeters));

export const nearestFirst = (point: Point | undefined): Trayecto[] =>
  point ? TRAYECTOS.toSorted((a, b) => metersTo(a, point) - metersTo(b, point)) : [...TRAYECTOS];

/** One of the passenger's phones, which may be in different places. */
interface Phone {
  account: Account;
  sessionId: string;
}

interface Shown {
  trayecto: Trayecto;
  /** Whether the passenger has chosen one of its directions. */
  isChosen: boolean;
  at: number;
}

/** What the home showed last, by account and session. */
const shown = new WeakMap<Account, Map<string, Shown>>();

export function noteShown({ clock }: World, phone: Phone, last: Omit<Shown, 'at'>): void {
  const at = clock.now();
  const others = [...(shown.get(phone.account) ?? [])].filter(([, home]) => isOpen(home, at));
  shown.set(phone.account, new Map([...others, [phone.sessionId, { ...last, at }]]));
}

const isOpen = ({ at }: Shown, now: number): boolean => now - at < OPEN_MS;

/**
 * The nearest trayectos first. A home shows only the first one, so those where nobody works come
 * after the others in the neighbourhood. Where several use the same street, one with vehicles comes
 * first. While the home is open, it stays with that one, even if vehicles appear on another. A
 * trayecto for which the passenger has an alert comes before these, unless they have gone away from
 * it since. One of which they have chosen a direction comes before all others.
 */
export function routesForHome(
  world: World,
  { account, sessionId }: Phone,
  here: Point,
  sightings: readonly Sighting[],
): Trayecto[] {
  const last = shown.get(account)?.get(sessionId);
  const kept = last && isOpen(last, world.clock.now()) ? last.trayecto : undefined;
  const isWithin = (trayecto: Trayecto, meters: number) =>
    metersTo(trayecto, here) <= meters + (trayecto === kept ? SLACK_METERS : 0);

  const byDistance = nearestFirst(here);
  const served = byDistance.filter(
    (trayecto) => isWithin(trayecto, SHORT_WALK_METERS) && isServed(world, trayecto.id),
  );
  const routes = [...new Set([...served, ...byDistance])];
  const [nearest] = routes;
  const farthest = (nearest ? metersTo(nearest, here) : 0) + SAME_STREET_METERS;
  const interest = interestOf(world, account.id);
  const awaited = directionToZone(interest?.zoneId)?.trayecto;
  const isStillAwaited =
    interest && awaited && metersTo(awaited, here) <= metersTo(awaited, interest) + SLACK_METERS;
  const beside = routes.filter(
    (trayecto) => isWithin(trayecto, farthest) || (isStillAwaited && trayecto === awaited),
  );
  if (beside.length < 2) return routes;
  const rankOf = (trayecto: Trayecto) =>
    (trayecto === kept && last?.isChosen ? 8 : 0) +
    (trayecto === awaited ? 4 : 0) +
    (sightings.some(({ unit }) => unit.routeId === trayecto.id) ? 2 : 0) +
    (trayecto === kept ? 1 : 0);
  const ranks = new Map(beside.map((trayecto) => [trayecto, rankOf(trayecto)]));
  return routes.toSorted((a, b) => (ranks.get(b) ?? -1) - (ranks.get(a) ?? -1));
}
