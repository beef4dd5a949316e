import { keepLast } from '@/core/tools/keepLast';
import { displayedNumber } from '@/core/tools/rows';
import type { Coordinates } from '@/domain/coordinates';
import type { PickupMode, QuoteQuestion, RideFare } from '@/domain/rides';
import { isInBolivars } from '@/domain/tripPayment';

import { moneyUsd, moneyUsdt, moneyVes } from '../money';
import { quickPaymentIssue } from '../payment/paymentMethods';
import type { Quote } from './quote';
import type { PlannerPlace, PlanState } from './state';

/** What the screens show of a quote. It is valid only for the wishes for which it was requested. */

type Of<Keys extends keyof PlanState> = Pick<PlanState, Keys>;
type Wishes = Of<
  | 'origin'
  | 'partySize'
  | 'rideType'
  | 'comfort'
  | 'pickupChoice'
  | 'arrivalMode'
  | 'params'
  | 'demo'
>;

/**
 * Whether the passenger has the vehicle to themselves. If so, it may leave its trayecto to pick
 * them up.
 */
export const isExclusive = ({ rideType, partySize }: Of<'rideType' | 'partySize'>) =>
  rideType === 'PRIVATE' || partySize === 4;

/** Null while the passenger of an exclusive ride hasn't chosen how to be picked up. */
export const pickupModeOf = (state: Of<'rideType' | 'partySize' | 'pickupChoice'>) =>
  isExclusive(state) ? state.pickupChoice : 'WALK_TO_PICKUP';

export const demoRunIdOf = ({ params, demo }: Of<'params' | 'demo'>) =>
  params.demoRunId || demo?.runId || '';

export const isServerDemo = (state: Of<'params' | 'demo'>) =>
  demoRunIdOf(state) !== '' || state.params.quickUnitId.startsWith('demo-kelto-');

/**
 * Whether the whole request is on one page. This is the case for a vehicle from the map with a free
 * drop-off.
 */
export const isQuickDock = ({ isDirect, params }: Of<'isDirect' | 'params'>) =>
  isDirect && params.quickFlexible;

/** Whether the first step can change the trip. With a chosen vehicle, the map does that. */
export const mayEditTrip = ({ isDirect, params }: Of<'isDirect' | 'params'>) =>
  !isDirect && !params.quickFlexible;

/**
 * Whether the pickup was chosen on the map. With a chosen vehicle, the passenger's own position
 * counts instead.
 */
export const isPickupFromMap = ({ originIsPinned, isDirect }: Of<'originIsPinned' | 'isDirect'>) =>
  originIsPinned && !isDirect;

/** The body of the request for a quote. */
export function quoteRequest(
  state: Wishes & Of<'originLabel'>,
  destination: PlannerPlace,
  origin: Coordinates = state.origin,
  pickupMode: PickupMode | null = pickupModeOf(state),
): QuoteQuestion {
  const { quickUnitId, quickJourneyId, quickTargetZoneId, quickFlexible } = state.params;
  const demoRunId = demoRunIdOf(state);
  return {
    city: 'Maturín',
    ...(quickUnitId && { quickUnitId, quickJourneyId, quickTargetZoneId }),
    ...(quickFlexible && { flexibleDropoff: true }),
    ...(demoRunId && { demoRunId }),
    originLat: origin.latitude,
    originLng: origin.longitude,
    ...(!quickFlexible && {
      destinationLat: destination.latitude,
      destinationLng: destination.longitude,
    }),
    originLabel: state.originLabel,
    destinationLabel: destination.address || destination.label,
    partySize: state.partySize,
    exclusiveRide: state.rideType === 'PRIVATE',
    comfortPreference: state.comfort,
    arrivalMode: state.arrivalMode === 'DIRECT' ? 'DIRECT_DESTINATION' : 'CORRIDOR',
    pickupMode: pickupMode ?? 'WALK_TO_PICKUP',
  };
}

/**
 * Two quotes have the same key if they were requested for the same wishes and points. The names of
 * the places don't matter.
 */
export function quoteKeyOf(
  state: Wishes & Of<'originLabel'>,
  destination: PlannerPlace | null,
  origin?: Coordinates,
  pickupMode?: PickupMode | null,
): string {
  if (!destination) return '';
  const question = quoteRequest(state, destination, origin, pickupMode);
  return JSON.stringify({ ...question, originLabel: '', destinationLabel: '' });
}

export const currentKey = (state: Wishes & Of<'originLabel' | 'destination'>) =>
  quoteKeyOf(state, state.destination);

/**
 * Whether the quote is for the vehicle that the passenger has chosen, if any. A request is never
 * moved to another vehicle without asking them.
 */
export function quickMatches({ params }: Of<'params'>, quote: Quote): boolean {
  if (!params.quickUnitId) return true;
  const target = quote.quickTarget;
  return (
    target?.unitId === params.quickUnitId &&
    target.journeyId === params.quickJourneyId &&
    target.targetZoneId === params.quickTargetZoneId &&
    Boolean(target.flexibleDropoff) === params.quickFlexible
  );
}

export const fareOf = (quote: Quote | null): RideFare | undefined =>
  quote?.fare ?? quote?.quote?.fare;

export type Quoted = Wishes &
  Of<'originLabel' | 'destination' | 'quote' | 'isQuoting' | 'quotedKey' | 'step'>;

/** Whether the quote is for the current wishes. */
export const isQuoteCurrent = (state: Quoted) =>
  state.quotedKey !== '' && state.quotedKey === currentKey(state);

/**
 * The quote, if it is for the current wishes and no other one is being requested. On the last steps,
 * it stays while the request asks whether it is still valid. On a slow connection, the price would
 * otherwise disappear for seconds after the passenger has confirmed it.
 */
export const matchedQuote = (state: Quoted): Quote | null =>
  (!state.isQuoting || state.step > 2) && isQuoteCurrent(state) ? state.quote : null;

/** Whether the quote may be confirmed now. */
export function isQuoteValid(state: Quoted & Of<'nowMs'>): boolean {
  const quote = matchedQuote(state);
  const total = displayedNumber(fareOf(quote)?.totalUsd);
  return (
    quote?.available === true &&
    Boolean(quote.quoteId) &&
    total !== null &&
    total >= 0 &&
    quickMatches(state, quote) &&
    Date.parse(quote.quote?.expiresAt ?? '') > state.nowMs
  );
}

export const needsPickupChoice = (
  state: Of<'rideType' | 'partySize' | 'pickupChoice' | 'quote'>,
): boolean => pickupModeOf(state) === null && state.quote?.pickupChoiceRequired === true;

export type Purse = Of<'balanceUsd' | 'hasFreeRide'>;

/** The highest price that the passenger can pay with their balance. Null until that is known. */
export const meansOf = ({ balanceUsd, hasFreeRide }: Purse): number | null =>
  hasFreeRide ? Number.MAX_SAFE_INTEGER : balanceUsd;

export const isKeltosTreat = (method: PlanState['paymentMethod'], { hasFreeRide }: Purse) =>
  hasFreeRide && method === 'KELTO_BALANCE';

export const FREE = 'Gratis';

const cents = (value: number) => Math.round(value * 100) / 100;
const amount = (value: unknown) => Math.max(0, displayedNumber(value) ?? 0);

type Priced = Quoted & Purse & Of<'nowMs' | 'exchangeRate' | 'paymentMethod'>;

/**
 * The price of the quote that the passenger can confirm now, with its parts and texts. Without such
 * a quote, there is no total.
 */
export function fareFigures(state: Priced) {
  const matched = matchedQuote(state);
  const isRefused = matched?.available === false && quickMatches(state, matched);
  return priceOf(
    isQuoteValid(state) ? fareOf(state.quote) : undefined,
    isRefused ? matched.fare : undefined,
    state.paymentMethod,
    state.exchangeRate,
    state.balanceUsd,
    state.hasFreeRide,
  );
}

// Returns the same object until an argument changes, because the screen's clock calls this every
// second.
const priceOf = keepLast(figuresOf);

/**
 * `refused` is the fare of a quote that can't be confirmed because no vehicle can take the passenger
 * now. It still tells what the trip costs along the trayecto.
 */
function figuresOf(
  fare: RideFare | undefined,
  refused: RideFare | undefined,
  paymentMethod: PlanState['paymentMethod'],
  exchangeRate: number | null,
  balanceUsd: number | null,
  hasFreeRide: boolean,
) {
  const purse = { balanceUsd, hasFreeRide };
  const total = fare ? displayedNumber(fare.totalUsd) : null;
  const ownRate = displayedNumber(fare ? fare.exchangeRate : exchangeRate);
  const rate = ownRate !== null && ownRate > 0 ? ownRate : null;
  const inBolivars = displayedNumber(fare?.totalVes);
  const totalVes = inBolivars ?? (total !== null && rate !== null ? cents(total * rate) : null);
  const pickupExtra = amount(fare?.pickupExtraUsd);
  const dropoffExtra = amount(fare?.dropoffExtraUsd);
  const directExtra = amount(fare?.directExtraUsd);
  const otherExtra = Math.max(0, cents(directExtra - pickupExtra - dropoffExtra));
  const surchargePercent = amount(fare?.timeSurchargePercent);
  const corridorOnly = displayedNumber(refused?.corridorUsd);
  const seatFareFrom = fare ?? (corridorOnly === null ? undefined : refused);

  /** The text for a part of the price, in the currency that the passenger pays in. */
  const part = (usd: unknown): string => {
    const value = displayedNumber(usd);
    if (isInBolivars(paymentMethod)) {
      return moneyVes(value !== null && rate !== null ? cents(value * rate) : null);
    }
    return paymentMethod === 'USDT' ? moneyUsdt(value) : moneyUsd(value);
  };

  return {
    fare,
    total,
    totalVes,
    rate,
    pickupExtra,
    dropoffExtra,
    directExtra,
    otherExtra,
    surchargePercent,
    hasSurcharges: pickupExtra > 0 || dropoffExtra > 0 || otherExtra > 0 || surchargePercent > 0,
    corridorOnly,
    seatFare: displayedNumber(seatFareFrom?.baseFarePerSeatUsd),
    totalText:
      total !== null && isKeltosTreat(paymentMethod, purse)
        ? FREE
        : isInBolivars(paymentMethod)
          ? moneyVes(totalVes)
          : part(total),
    part,
    paymentIssue: quickPaymentIssue(
      paymentMethod,
      total,
      totalVes,
      fare ? (displayedNumber(fare.exchangeRate) ?? 0) : null,
      meansOf(purse),
    ),
  };
}

/** Why this method can't pay the fare, or null. */
export function paymentIssueOf(
  fare: RideFare | undefined,
  method: PlanState['paymentMethod'],
  purse: Purse,
): string | null {
  const [total, totalVes, rate] = [fare?.totalUsd, fare?.totalVes, fare?.exchangeRate].map(
    displayedNumber,
  );
  return quickPaymentIssue(method, total, totalVes, rate, meansOf(purse));
}

/**
 * Whether the balance covers the total. Up to a tenth of a cent may be missing, since both are
 * rounded.
 */
export const coversTotal = (purse: Purse, totalUsd: number | null) =>
  (meansOf(purse) ?? 0) + 0.001 >= (totalUsd ?? 0);
