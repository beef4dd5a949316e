import type { Place, Point } from '@/domain/geometry';
import type { RidePayment } from '@/domain/payments';
import type { RideRequest, StopChangeProposal, StopNotice } from '@/domain/rides';
import { tripTotalCents } from '@/domain/tripPayment';
import type { Direction } from '@/domain/values';
import { scheduleDay } from '@/domain/venezuelaTime';

import { percentOf } from '../ledger/money';
import { directionsOf } from '../town/trayectos';
import type { TownDirection } from '../town/trayectos';
import type { Fix } from '../units/unit';

/** What a passenger asked for. It never changes. */
export interface RideWishes {
  readonly origin: Place;
  /** Without a point when the passenger gets off wherever it suits on the way. */
  readonly destination: { label: string } & Partial<Point>;
  /** Where passenger and vehicle meet: on the trayecto, or at the origin when they are fetched. */
  readonly meetingPoint: Place;
  /** Where the vehicle leaves the passenger on the trayecto. */
  readonly corridorDropoff: Point | null;
  readonly routeId: string;
  readonly direction: Direction;
  readonly partySize: number;
  readonly exclusive: boolean;
  readonly comfort: RideRequest['comfortPreference'];
  readonly pickupMode: RideRequest['pickupMode'];
  readonly arrivalMode: RideRequest['arrivalMode'];
  readonly fareUsdCents: number;
  readonly extraUsdCents: number;
  /** The surcharge for the hour or the day, which the fare includes. */
  readonly timeSurcharge?: { kind: 'NIGHT' | 'HOLIDAY'; percent: number };
  /** The unit that the passenger chose; the request goes to it alone. */
  readonly aimedUnitId: string | null;
  /** The passenger has just given this one up, and wants another. */
  readonly excludedUnitId?: string;
  /** Asked for by the automatic request. */
  readonly isAutomatic: boolean;
  /** The quote by which a repeated request is recognised, so that it makes no second ride. */
  readonly quoteId?: string;
  readonly paymentMethod: RidePayment['paymentMethod'];
  readonly exchangeRate: number;
  /** The hour of a ride that was reserved: before it nobody is late. */
  readonly agreedAt?: number;
}

/**
 * One seat, and nothing special. A wish that is added later belongs here too, for the rides and the
 * reservations that were written before.
 */
export const PLAIN_WISHES: Omit<
  RideWishes,
  | 'origin'
  | 'destination'
  | 'meetingPoint'
  | 'corridorDropoff'
  | 'routeId'
  | 'direction'
  | 'fareUsdCents'
  | 'paymentMethod'
  | 'exchangeRate'
> = {
  partySize: 1,
  exclusive: false,
  comfort: 'ANY',
  pickupMode: 'WALK_TO_PICKUP',
  arrivalMode: 'CORRIDOR',
  extraUsdCents: 0,
  aimedUnitId: null,
  isAutomatic: false,
};

/** A trial run of the whole. Nobody pays for what happens in it. */
export interface Trial {
  readonly runId: string;
  readonly presentation: boolean;
}

/** The vehicle left its line for no known reason, and the passenger is asked about it. */
export interface RouteReview {
  readonly id: string;
  readonly detectedAt: number;
  readonly answer: RouteAnswer | null;
}

export type RouteAnswer = 'REQUESTED_DETOUR' | 'NO_REQUEST' | 'EXTRA_PAYMENT_REQUESTED' | 'UNSURE';

/** One record for both sides: passenger and driver read projections of it. */
export interface Ride extends RideWishes {
  readonly id: string;
  readonly passengerId: string;
  /** Set on the rides of a trial run. */
  readonly trial?: Trial;
  /**
   * Kelto pays the ride, since its passenger had invited somebody; a surcharge for another drop-off isn't
   * included.
   */
  readonly isFree?: boolean;
  readonly status: RideRequest['status'];
  /** Finer than the status while a ride lives; the same word once it has ended. */
  readonly phase: RideRequest['ridePhase'];
  readonly unitId: string | null;
  /** The journey that took it. */
  readonly journeyId: string | null;
  readonly createdAt: number;
  /** End of the search. */
  readonly expiresAt: number;
  readonly arrivedAt: number | null;
  readonly boardedAt: number | null;
  readonly dropoffArrivedAt: number | null;
  readonly endedAt: number | null;
  /**
   * Where the vehicle was when the ride ended, or when its passenger said that they got off: they follow it
   * no further.
   */
  readonly lastFix?: Fix;
  readonly paymentStatus: RidePayment['paymentStatus'];
  readonly paidAt: number | null;
  /** Kelto's share of the fare, by the driver's level when it was settled. */
  readonly commissionPercent: number | null;
  /** Who is the reason that a matched ride had no trip. */
  readonly missedBy: 'DRIVER' | 'PASSENGER' | null;
  /** Told to the passenger when somebody else ended the ride without a trip. */
  readonly endReason: string;
  /** The meeting point lay ahead of the vehicle when its driver accepted. */
  readonly wasAhead: boolean;
  /** The driver has said that they arrived, but the vehicle was elsewhere, and hasn't come near since. */
  readonly isArrivalFalse: boolean;
  /**
   * Whether the ride is for somebody else: the phone that asked for it first told a place far from the
   * origin, and hasn't got on since. Null until it has told one.
   */
  readonly isForOther: boolean | null;
  /** The vehicle has driven past the meeting point, or on from it, without its passenger. */
  readonly isMissed: boolean;
  /** The driver has said in vain that the passenger got on: their phone was elsewhere, maybe at home. */
  readonly isBoardingRefused: boolean;
  readonly stopRequest: StopNotice | null;
  readonly stopChange: StopChangeProposal | null;
  /** When the passenger said that they got off, and when their position suggested it. */
  readonly dropoffReportedAt: number | null;
  readonly dropoffSuggestedAt: number | null;
  /** What the passenger says of payment and arrival. */
  readonly confirmation: RideRequest['passengerTripConfirmation'];
  readonly routeReview?: RouteReview;
  /** Given by the passenger, 1 to 5. */
  readonly driverRating: number | null;
  readonly driverComment: string;
  /** Given by the driver, 1 to 5. */
  readonly passengerRating: number | null;
  /** What the driver wrote with it, for Kelto's staff. */
  readonly passengerComment: string;
}

/** How every ride begins, also one that was written before a field was added. */
export const NEW_RIDE: Omit<
  Ride,
  keyof RideWishes | 'id' | 'passengerId' | 'createdAt' | 'expiresAt' | 'paymentStatus'
> = {
  status: 'SEARCHING',
  phase: 'SEARCHING',
  unitId: null,
  journeyId: null,
  arrivedAt: null,
  boardedAt: null,
  dropoffArrivedAt: null,
  endedAt: null,
  paidAt: null,
  commissionPercent: null,
  missedBy: null,
  endReason: '',
  wasAhead: false,
  isArrivalFalse: false,
  isForOther: null,
  isMissed: false,
  isBoardingRefused: false,
  stopRequest: null,
  stopChange: null,
  dropoffReportedAt: null,
  dropoffSuggestedAt: null,
  confirmation: {},
  driverRating: null,
  driverComment: '',
  passengerRating: null,
  passengerComment: '',
};

export const wholeRide = (kept: Ride): Ride => ({ ...PLAIN_WISHES, ...NEW_RIDE, ...kept });

export const directionOfRide = ({
  routeId,
  direction,
}: Pick<Ride, 'routeId' | 'direction'>): TownDirection | undefined =>
  directionsOf(routeId).find((each) => each.direction === direction);

/** The passenger gets off wherever it suits on the way. */
export const isFlexible = ({ destination }: Pick<Ride, 'destination'>): boolean =>
  destination.lat === undefined;

/** Where the vehicle leaves the passenger; nothing yet for a free drop-off. */
export function dropoffPoint(
  ride: Pick<Ride, 'destination' | 'arrivalMode' | 'corridorDropoff'>,
): Point | null {
  const { lat, lng } = ride.destination;
  if (ride.arrivalMode === 'CORRIDOR' && ride.corridorDropoff) return ride.corridorDropoff;
  return lat !== undefined && lng !== undefined ? { lat, lng } : null;
}

/** What the ride costs its passenger; a surcharge for another drop-off comes on top. */
export const totalCents = ({
  fareUsdCents,
  extraUsdCents,
}: Pick<Ride, 'fareUsdCents' | 'extraUsdCents'>): number =>
  tripTotalCents({ fareUsdCents, directExtraUsdCents: extraUsdCents });

const surchargeCents = ({ stopChange }: Ride): number =>
  stopChange?.surcharge?.status === 'PAID' ? stopChange.surcharge.cents : 0;

/** What the ride costs, with a surcharge that was paid for another drop-off. */
export const paidCents = (ride: Ride): number => totalCents(ride) + surchargeCents(ride);

/** The part of it that the passenger paid themselves. */
export const ownCents = (ride: Ride): number =>
  ride.isFree ? surchargeCents(ride) : paidCents(ride);

/** Cash for another drop-off that the driver hasn't been handed yet, on a ride that was paid before. */
export function dueSurcharge({ stopChange }: Ride) {
  const surcharge = stopChange?.surcharge;
  return surcharge?.status === 'DUE' ? surcharge : null;
}

export const isUnpaidTrip = (ride: Ride): boolean =>
  ride.status === 'COMPLETED' && (ride.paymentStatus !== 'PAID' || dueSurcharge(ride) !== null);

/** Kelto's share of what was paid; nothing before it is settled. */
export const commissionCents = (ride: Ride): number =>
  percentOf(paidCents(ride), ride.commissionPercent ?? 0);

/** The key of an ended ride: its unit and the day on which it ended. */
export const dayOfRide = ({ unitId, endedAt }: Ride): string | null =>
  unitId && endedAt !== null ? `${unitId} ${scheduleDay(endedAt)}` : null;

/** What an ended ride adds to the career of its driver, who may have had thousands. */
export function careerStep(ride: Ride) {
  const { status, missedBy, driverRating } = ride;
  const isSettled = ride.commissionPercent !== null;
  return {
    taken: 1,
    completed: status === 'COMPLETED' ? 1 : 0,
    missed: missedBy === 'DRIVER' ? 1 : 0,
    ratings: driverRating ? 1 : 0,
    stars: driverRating ?? 0,
    settled: isSettled ? 1 : 0,
    grossCents: isSettled ? paidCents(ride) : 0,
    commissionCents: commissionCents(ride),
  };
}

export type Career = ReturnType<typeof careerStep>;

export const NO_CAREER: Career = {
  taken: 0,
  completed: 0,
  missed: 0,
  ratings: 0,
  stars: 0,
  settled: 0,
  grossCents: 0,
  commissionCents: 0,
};

/** Where one of a passenger's phones was last, and what its way tells. */
export interface PhoneFix extends Point {
  at: number;
  /** Metres; unknown on some phones. */
  accuracy: number | null;
  /** Whether it has told a place before that it knew well. */
  wasSure: boolean;
  /** Where it has been for a while, and since when. */
  rest: Point & { since: number };
  /** Where both were when it began to move along with the vehicle. */
  besideSince: { phone: Point; vehicle: Point } | null;
}

/** What the phones of a ride's passenger tell. */
export interface PassengerFix {
  /** Each phone that is signed in to the account, by its session: another one may lie at home. */
  phones: ReadonlyMap<string, PhoneFix>;
  /** How many times in a row a phone was far from the vehicle that it sits in. */
  timesAway: number;
  /** The same, while both phones told all that it takes to be sure: then nobody needs to be asked. */
  timesSurelyAway: number;
}
