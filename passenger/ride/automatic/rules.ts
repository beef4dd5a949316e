import { serviceNow } from '@/core/api/serviceTime';
import { displayedNumber, objectRows } from '@/core/tools/rows';
import type { PublishedRoute } from '@/domain/corridors';
import type { PickupMode } from '@/domain/rides';
import { isInBolivars, type PaymentMethod } from '@/domain/tripPayment';
import type { Comfort } from '@/domain/values';
import { type RouteParam, textParam } from '@/passenger/kit/routeParams';
import type { FoundLocation, LocationResult } from '@/passenger/maps/deviceLocation';

import { moneyUsd, moneyVes } from '../money';
import { rememberedRidePayment } from '../payment/paymentMethods';
import { comfortOf, seatsOf } from '../plan/params';
import type { Quote } from '../plan/quote';
import { fareOf } from '../plan/quoteFigures';

export interface AutomaticDirection {
  /** The zone that it leads to; in a trial run the direction's own id. */
  id: string;
  label: string;
  /** One seat without extras. */
  fareUsdCents?: number | null;
}

const MOST_DIRECTIONS = 4;

export function readDirections(text: string, targetZoneId: string, targetLabel: string) {
  const isNamed = ({ id, label }: Partial<AutomaticDirection>) =>
    typeof id === 'string' && id !== '' && typeof label === 'string';
  let rows: AutomaticDirection[] = [];
  try {
    rows = objectRows<AutomaticDirection>(JSON.parse(text || '[]')).filter(isNamed);
  } catch {
    // An old link: the one direction that it names is enough.
  }
  if (rows.length > 0) return rows.slice(0, MOST_DIRECTIONS);
  const label = targetLabel || 'Sentido del viaje anterior';
  return targetZoneId ? [{ id: targetZoneId, label }] : [];
}

export function readAutomaticParams(raw: Record<string, RouteParam>) {
  const text = (name: string) => textParam(raw[name]);
  const targetZoneId = text('targetZoneId');
  const directions = readDirections(text('directions'), targetZoneId, text('targetLabel'));
  return {
    routeId: text('routeId'),
    routeName: text('routeName') || 'Trayecto KELTO',
    /** False for a link from outside, which carries ids alone. */
    isNamed: text('routeName') !== '',
    directions,
    directionId: directions.find(({ id }) => id === targetZoneId)?.id ?? directions[0]?.id ?? '',
    seats: seatsOf(raw.seats),
    comfort: (comfortOf(raw.comfort) ?? 'ANY') as AutomaticWishes['comfort'],
    payment: rememberedRidePayment(text('payment')),
    paymentIsChosen: text('payment') !== '',
    isRefunded: text('refund') === '1',
    excludeUnitId: text('excludeUnitId'),
    demoRunId: text('demoRunId'),
  };
}
export type AutomaticParams = ReturnType<typeof readAutomaticParams>;

/** The parameters with the service's own names and prices. */
export function namedBy(route: PublishedRoute, params: AutomaticParams): AutomaticParams {
  const directions = route.directions.map(({ id, targetZoneId, toward, fareUsdCents }) => ({
    id: params.demoRunId ? id : targetZoneId,
    label: toward,
    fareUsdCents,
  }));
  const isOffered = directions.some(({ id }) => id === params.directionId);
  const directionId = isOffered ? params.directionId : (directions[0]?.id ?? '');
  return { ...params, routeId: route.id, routeName: route.name, directions, directionId };
}

export interface AutomaticWishes {
  directionId: string;
  seats: number;
  rideType: 'SHARED' | 'PRIVATE';
  pickup: PickupMode;
  comfort: Comfort | 'ANY';
  payment: PaymentMethod | null;
}

/** The wishes that the address of this screen carries, as texts. */
export type WishTexts = Record<
  Exclude<keyof AutomaticWishes, 'directionId' | 'rideType' | 'pickup'>,
  string
>;

/** What only the planner can ask for: it needs a destination. */
export const needsPlanner = ({ rideType, seats, pickup }: AutomaticWishes) =>
  rideType === 'PRIVATE' || (seats === 4 && pickup === 'AUTO_DETOUR');

/** A choice may rule out another one. */
export function withChoice(wishes: AutomaticWishes, change: Partial<AutomaticWishes>) {
  const next = { ...wishes, ...change };
  if (change.rideType) {
    next.pickup = change.rideType === 'PRIVATE' ? 'AUTO_DETOUR' : 'WALK_TO_PICKUP';
  } else if (change.seats && change.seats !== 4 && next.rideType === 'SHARED') {
    next.pickup = 'WALK_TO_PICKUP';
  }
  return next;
}

const AIR_FACTOR = 1.5;

/** What it will cost about, before anybody has been asked: one price, or from the cheapest to the dearest. */
export function estimatesUsd(
  wishes: AutomaticWishes,
  directions: readonly AutomaticDirection[],
): number[] {
  const cents = directions.find(({ id }) => id === wishes.directionId)?.fareUsdCents;
  const isPrice = Number.isSafeInteger(cents) && Number(cents) > 0;
  if (needsPlanner(wishes) || !isPrice) return [];
  const plain = (Number(cents) * wishes.seats) / 100;
  const withAir = (Math.round(Number(cents) * AIR_FACTOR) * wishes.seats) / 100;
  return { ANY: [plain, withAir], AIR: [withAir], NO_AIR: [plain] }[wishes.comfort];
}

interface Prices {
  estimates: readonly number[];
  /** The service's price, while it still holds. */
  quote: Quote | null;
  rate: number | null;
}

/** What one way to pay would cost; "" while nobody can tell. */
export function amountText(method: PaymentMethod, { estimates, quote, rate }: Prices): string {
  const inBolivars = isInBolivars(method);
  if (quote) {
    const fare = fareOf(quote);
    const total = displayedNumber(inBolivars ? fare?.totalVes : fare?.totalUsd);
    if (total === null) return '';
    return inBolivars ? moneyVes(total) : moneyUsd(total);
  }
  if (!inBolivars) return estimates.map(moneyUsd).join(' – ');
  if (rate === null) return '';
  return estimates.map((usd) => moneyVes(Math.round(usd * rate * 100) / 100)).join(' – ');
}

const [OLDEST_MS, AHEAD_MS, VAGUEST_METERS] = [45_000, 1000, 150];

/** Good enough to send a vehicle to. Satellites tell the true time, other sources the phone's. */
export function isExactNow(found: LocationResult): found is FoundLocation {
  if (found.status !== 'ready') return false;
  const { accuracy, timestamp } = found;
  const ages = [serviceNow() - timestamp, Date.now() - timestamp];
  return (
    accuracy !== null &&
    accuracy >= 0 &&
    accuracy <= VAGUEST_METERS &&
    ages.some((age) => age >= -AHEAD_MS && age <= OLDEST_MS)
  );
}
