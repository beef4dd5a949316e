import { displayedNumber, objectRows } from '@/core/tools/rows';
import type { PublishedRoute } from '@/domain/corridors';
import type { PickupMode } from '@/domain/rides';
import { isInBolivars, type PaymentMethod, seatCents } from '@/domain/tripPayment';
import type { Comfort } from '@/domain/values';
import { type RouteParam, textParam } from '@/passenger/kit/routeParams';

import { moneyUsd, moneyVes } from '../money';
import { rememberedRidePayment } from '../payment/paymentMethods';
import { comfortOf, seatsOf } from '../plan/params';
import type { Quote } from '../plan/quote';
import { fareOf } from '../plan/quoteFigures';

export interface AutomaticDirection {
  /** The id of the zone that it leads to or, in a trial run, of the direction itself. */
  id: string;
  label: string;
  /** The fare for one seat, without extras. */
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
    // The text isn't valid, as in an old link. The one direction that the link names is enough.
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
    /** False for a link from outside, which only contains ids. */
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

/** The wishes in this screen's address, as texts. */
export type WishTexts = Record<
  Exclude<keyof AutomaticWishes, 'directionId' | 'rideType' | 'pickup'>,
  string
>;

/** Whether the passenger still has to choose how to pay. Nobody pays in a trial run. */
export const lacksPayment = (
  { demoRunId }: Pick<AutomaticParams, 'demoRunId'>,
  { payment }: Pick<AutomaticWishes, 'payment'>,
) => !payment && !demoRunId;

/** Whether only the planner can request this, because it needs a destination. */
export const needsPlanner = ({ rideType, seats, pickup }: AutomaticWishes) =>
  rideType === 'PRIVATE' || (seats === 4 && pickup === 'AUTO_DETOUR');

/** Applies a choice. A new ride type or number of seats may also change the pickup. */
export function withChoice(wishes: AutomaticWishes, change: Partial<AutomaticWishes>) {
  const next = { ...wishes, ...change };
  if (change.rideType) {
    next.pickup = change.rideType === 'PRIVATE' ? 'AUTO_DETOUR' : 'WALK_TO_PICKUP';
  } else if (change.seats && change.seats !== 4 && next.rideType === 'SHARED') {
    next.pickup = 'WALK_TO_PICKUP';
  }
  return next;
}

/**
 * The estimated price, before the service is asked: one amount, or the lowest and the highest.
 * Empty if there is no estimate.
 */
export function estimatesUsd(
  wishes: AutomaticWishes,
  directions: readonly AutomaticDirection[],
): number[] {
  const cents = directions.find(({ id }) => id === wishes.directionId)?.fareUsdCents;
  const isPrice = Number.isSafeInteger(cents) && Number(cents) > 0;
  if (needsPlanner(wishes) || !isPrice) return [];
  const plain = (Number(cents) * wishes.seats) / 100;
  const withAir = (seatCents(Number(cents), 'AIR') * wishes.seats) / 100;
  return { ANY: [plain, withAir], AIR: [withAir], NO_AIR: [plain] }[wishes.comfort];
}

interface Prices {
  estimates: readonly number[];
  /** The service's quote, if it is still valid. */
  quote: Quote | null;
  rate: number | null;
}

/** What the ride costs with this payment method, or "" if that isn't known yet. */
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
