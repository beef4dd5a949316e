import { displayedNumber } from '@/core/tools/rows';
import { plainDecimal } from '@/domain/coordinates';
import type { SavedPlace } from '@/domain/passengers';
import type { DriverPreference, PassengerReservation } from '@/domain/reservations';
import type { ArrivalMode, PickupMode } from '@/domain/rides';
import { scheduledIso, type ScheduleFrequency, seriesDates } from '@/domain/schedule';
import { dayInVenezuela, instantOf } from '@/domain/venezuelaTime';
import { pointParam, type RouteParam, textParam } from '@/passenger/kit/routeParams';

import { type BookingRules, type Preview, validFare } from './records';

/** What the passenger enters to reserve a ride, and what follows from it. */

export type End = 'origin' | 'destination';

/** Coordinates are strings, as in a screen's address. */
export interface Place {
  lat: string;
  lng: string;
  label: string;
}

export interface Wishes {
  origin: Place;
  destination: Place;
  /** A day in Venezuela, YYYY-MM-DD. */
  date: string;
  /** As typed, in the form HH:MM. */
  time: string;
  partySize: number;
  pickupChoice: PickupMode;
  arrivalMode: ArrivalMode;
  preference: DriverPreference;
  driverId: string;
  frequency: ScheduleFrequency;
  /** As typed. */
  count: string;
  fallbackAllowed: boolean;
  /** 0 is Sunday. In the order in which they were chosen. */
  weekdays: number[];
}

const NOWHERE: Place = { lat: '', lng: '', label: '' };

export const firstWishes = (now: number): Wishes => ({
  origin: NOWHERE,
  destination: NOWHERE,
  date: dayInVenezuela(1, now),
  time: '06:30',
  partySize: 1,
  pickupChoice: 'WALK_TO_PICKUP',
  arrivalMode: 'CORRIDOR',
  preference: 'ANY',
  driverId: '',
  frequency: 'ONCE',
  count: '2',
  fallbackAllowed: false,
  weekdays: [1, 2, 3, 4, 5],
});

export const validPoint = (lat: RouteParam, lng: RouteParam) => pointParam(lat, lng) !== null;

const isPlace = ({ lat, lng }: Place) => validPoint(lat, lng);

export const hasTrip = ({ origin, destination }: Wishes) => isPlace(origin) && isPlace(destination);

/** A trip to reserve, or the reservation of a notification. */
export type TripParams = Partial<
  Record<
    'start' | 'reservation' | 'mapPicked' | `${End}${'Lat' | 'Lng' | 'Label'}`,
    string | string[]
  >
>;

/** Clears the screen's address, so that the same trip can open it again. */
export const NO_TRIP = {
  start: undefined,
  reservation: undefined,
  mapPicked: undefined,
  originLat: undefined,
  originLng: undefined,
  originLabel: undefined,
  destinationLat: undefined,
  destinationLng: undefined,
  destinationLabel: undefined,
} satisfies TripParams;

/** The two ends of the trip that the screen was opened with. */
export function tripIn(params: TripParams): Pick<Wishes, End> {
  const end = (which: End): Place => ({
    lat: textParam(params[`${which}Lat`]),
    lng: textParam(params[`${which}Lng`]),
    label: textParam(params[`${which}Label`]),
  });
  return { origin: end('origin'), destination: end('destination') };
}

export const paramsOf = ({ origin, destination }: Pick<Wishes, End>) => ({
  originLat: origin.lat,
  originLng: origin.lng,
  originLabel: origin.label,
  destinationLat: destination.lat,
  destinationLng: destination.lng,
  destinationLabel: destination.label,
});

/** A notification opens its reservation, even if the address still has an earlier trip. */
export const opensWizard = (params: TripParams) =>
  textParam(params.reservation) === '' &&
  (textParam(params.start) === '1' ||
    textParam(params.originLat) !== '' ||
    textParam(params.destinationLat) !== '');

/** Only this parameter distinguishes a place from the map from a trip of the planner. */
export const isFromMap = (params: TripParams) => textParam(params.mapPicked) !== '';

/** Null for a place without coordinates. */
export function savedPoint({ lat, lng, address }: SavedPlace): Place | null {
  const isKnown = Number.isFinite(lat) && Number.isFinite(lng);
  return isKnown
    ? { lat: plainDecimal(Number(lat)), lng: plainDecimal(Number(lng)), label: address }
    : null;
}

export function sameTrip(ride: PassengerReservation, rules: BookingRules | null) {
  const { route, partySize, pickupMode, arrivalMode } = ride;
  const end = (lat: number, lng: number, label: string): Place => ({
    lat: plainDecimal(lat),
    lng: plainDecimal(lng),
    label,
  });
  return {
    origin: end(route.originLat, route.originLng, ride.originLabel),
    destination: end(route.destinationLat, route.destinationLng, ride.destinationLabel),
    partySize: Math.min(partySize, rules?.maxSeats ?? partySize),
    pickupChoice: partySize === 4 ? pickupMode : 'WALK_TO_PICKUP',
    arrivalMode,
  } satisfies Partial<Wishes>;
}

export function frequenciesOf(rules: BookingRules | null): ScheduleFrequency[] {
  const offers: [ScheduleFrequency, boolean | undefined][] = [
    ['ONCE', true],
    ['DAILY', rules?.daily],
    ['WEEKLY', rules?.weekly],
    ['MONTHLY', rules?.monthly],
    ['CUSTOM_WEEKLY', rules?.weekly],
  ];
  return offers.filter(([, isOffered]) => isOffered).map(([frequency]) => frequency);
}

/** Keeps the wishes within the rules, which may change while the wizard is open. */
export const withinRules = (wishes: Wishes, rules: BookingRules | null): Wishes =>
  rules
    ? {
        ...wishes,
        partySize: Math.min(wishes.partySize, rules.maxSeats),
        frequency: frequenciesOf(rules).includes(wishes.frequency) ? wishes.frequency : 'ONCE',
        fallbackAllowed: wishes.fallbackAllowed && rules.fallback === true,
      }
    : wishes;

/** A vehicle makes a detour to a passenger only if they book all four seats. */
export const pickupModeOf = ({ partySize, pickupChoice }: Wishes) =>
  partySize === 4 ? pickupChoice : 'WALK_TO_PICKUP';

export const countOf = ({ frequency, count }: Wishes) => (frequency === 'ONCE' ? 1 : Number(count));

const FIRST_MINUTE = 390;
const LAST_MINUTE = 1439;

/** Moves a time by so many minutes, within the same day. An invalid time counts as 06:30. */
export function adjustTime(time: string, minutes: number): string {
  const [, hour, minute] = /^(\d{1,2}):(\d\d)$/.exec(time) ?? [];
  const isTime = Number(hour) < 24 && Number(minute) < 60;
  const start = isTime ? Number(hour) * 60 + Number(minute) : FIRST_MINUTE;
  const moved = Math.min(LAST_MINUTE, Math.max(0, start + minutes));
  return [Math.floor(moved / 60), moved % 60]
    .map((part) => String(part).padStart(2, '0'))
    .join(':');
}

/** Whether the first ride's time is still to come. */
export const isAhead = ({ date, time }: Wishes, now: number) =>
  instantOf(`${date}T${time}:00-04:00`) > now;

/** All dates of the booking. Throws the reason if it can't be booked now. */
export function datesOf(wishes: Wishes, rules: BookingRules | null, now: number): string[] {
  const first = scheduledIso(wishes.date, wishes.time, rules, now);
  return seriesDates(first, wishes.frequency, countOf(wishes), rules, wishes.weekdays, now);
}

/**
 * Identifies these wishes in this city and under these rules. A quote is only valid for them. The
 * places' names don't count, since they may arrive later than the quote.
 */
export const wishesKey = (wishes: Wishes, city: string, rules: BookingRules | null) =>
  JSON.stringify([
    tripKey(wishes, city),
    wishes.date,
    wishes.time,
    wishes.partySize,
    pickupModeOf(wishes),
    wishes.arrivalMode,
    wishes.frequency,
    countOf(wishes),
    wishes.weekdays,
    wishes.preference,
    wishes.driverId,
    wishes.fallbackAllowed,
    rules,
  ]);

/** Identifies the trip for which the service has checked the options. */
export const tripKey = ({ origin, destination }: Pick<Wishes, End>, city: string) =>
  JSON.stringify([origin.lat, origin.lng, destination.lat, destination.lng, city]);

export const isUsable = (
  quote: Preview | null | undefined,
): quote is Preview & { available: true } =>
  quote?.available === true && Boolean(quote.quoteId) && validFare(quote.fare);

const centsOf = (usd: unknown) => Math.round((displayedNumber(usd) ?? 0) * 100);

/** The cents for each ride after the first. Only the first may be today, with today's surcharge. */
const laterCents = ({ laterFareUsd, fare }: Preview) => centsOf(laterFareUsd ?? fare?.totalUsd);

/** The cents for `count` rides of the booking. */
export const neededCents = (quote: Preview, count: number) =>
  centsOf(quote.fare?.totalUsd) + laterCents(quote) * (count - 1);

/** What the balance has to cover, since Kelto may pay for the first rides. */
export const owedCents = (quote: Preview, count: number, freeRides: number) =>
  freeRides > 0 ? laterCents(quote) * Math.max(0, count - freeRides) : neededCents(quote, count);

export function previewRequest(wishes: Wishes, city: string, scheduledAt: string) {
  const { origin, destination, partySize, arrivalMode } = wishes;
  return {
    city,
    originLat: Number(origin.lat),
    originLng: Number(origin.lng),
    originLabel: origin.label || 'Punto de recogida',
    destinationLat: Number(destination.lat),
    destinationLng: Number(destination.lng),
    destinationLabel: destination.label || 'Destino',
    partySize,
    pickupMode: pickupModeOf(wishes),
    arrivalMode,
    scheduledAt,
  };
}

export function bookingOf(wishes: Wishes, quoteId: string, scheduledAt: string) {
  const { preference, driverId, frequency, fallbackAllowed, weekdays } = wishes;
  return {
    quoteId,
    scheduledAt,
    preference,
    ...(preference === 'DRIVER' && driverId && { driverId }),
    autoActivate: false,
    frequency,
    occurrenceCount: countOf(wishes),
    fallbackAllowed,
    paymentMethod: 'KELTO_BALANCE',
    ...(frequency === 'CUSTOM_WEEKLY' && { weekdays }),
  };
}
export type Booking = ReturnType<typeof bookingOf>;
