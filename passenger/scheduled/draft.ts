import { onAccountLeft } from '@/core/session/session';
import { metersBetween } from '@/domain/coordinates';
import { scheduleDay } from '@/domain/venezuelaTime';
import { pointParam } from '@/passenger/kit/routeParams';

import {
  type Booking,
  type End,
  firstWishes,
  hasTrip,
  isAhead,
  type Place,
  type Wishes,
} from './wishes';

/** What the passenger has entered for a reservation. */
export interface Draft {
  wishes: Wishes;
  /** The day for which the wishes were last checked. See `draftToday`. */
  day: string;
  /** Whether the wishes are booked. Changing them or asking for a price makes this false again. */
  isBooked: boolean;
  /**
   * A booking that has no answer yet, and the wishes that it was made for. It must be looked up
   * before another one is sent, which could book the same rides twice.
   */
  unsettled: { booking: Booking; key: string } | null;
}

const emptyDraft = (now: number): Draft => ({
  wishes: firstWishes(now),
  day: scheduleDay(now),
  isBooked: false,
  unsettled: null,
});

let kept: Draft | null = null;
onAccountLeft(() => keepDraft(null));

/**
 * Keeps a draft until it is booked, because the screen closes when the passenger leaves to recharge
 * and comes back another way.
 */
export function keepDraft(draft: Draft | null): void {
  kept = draft?.isBooked ? null : draft;
}

export const lastDraft = (now: number): Draft => kept ?? emptyDraft(now);

type Trip = Pick<Wishes, End>;

/**
 * The draft for a trip that the screen is opened with. A new trip starts as a single ride tomorrow.
 * The same trip keeps what was entered, and so does one that the passenger has just changed on the
 * wizard's own map.
 */
export function draftFor(trip: Trip, isFromMap: boolean, last: Draft, now: number): Draft {
  const isSame = isFromMap || isSameTrip(trip, last.wishes);
  const { wishes, day } = isSame ? draftToday(last, now) : emptyDraft(now);
  return { ...last, wishes: { ...wishes, ...trip }, day, isBooked: false };
}

/**
 * The draft as it is shown on a later day. After a booking, it is a single ride tomorrow again,
 * since its old date may be today by now, and its series is booked. A trip that isn't booked keeps
 * its date, unless that has passed.
 */
export function draftToday(draft: Draft, now: number): Draft {
  const day = scheduleDay(now);
  if (draft.day === day) return draft;
  const { wishes, isBooked } = draft;
  const { date, frequency } = firstWishes(now);
  if (isBooked) return { ...draft, day, wishes: { ...wishes, date, frequency } };
  const keepsDate = hasTrip(wishes) && isAhead(wishes, now);
  return { ...draft, day, wishes: keepsDate ? wishes : { ...wishes, date } };
}

/** The phone measures the same start a little differently each time. */
const SAME_PLACE_METERS = 60;

function isSamePlace(one: Place, other: Place): boolean {
  const [a, b] = [one, other].map(({ lat, lng }) => pointParam(lat, lng));
  return a && b ? metersBetween(a, b) <= SAME_PLACE_METERS : a === b;
}

const isSameTrip = (one: Trip, other: Trip) =>
  isSamePlace(one.origin, other.origin) && isSamePlace(one.destination, other.destination);
