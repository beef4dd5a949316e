import type { Place, Point } from '@/domain/geometry';
import type { RidePayment } from '@/domain/payments';
import type { CancelReason, RideRequest, StopChangeProposal, StopNotice } from '@/domain/rides';
import { tripTotalCents } from '@/domain/tripPayment';
import type { Direction } from '@/domain/values';
import { scheduleDay } from '@/domain/venezuelaTime';

import { percentOf } from '../ledger/money';
import type { OnLine } from '../town/onLine';
import { directionsOf } from '../town/trayectos';
import type { TownDirection } from '../town/trayectos';
import type { Fix } from '../units/unit';

/**
 * What the passenger asked for. It only changes if the driver accepts another drop-off, or if the
 * search is opened to other drivers.
 */
export interface RideWishes {
  readonly origin: Place;
  /**
   * Has no coordinates with a free drop-off, where the passenger may get off anywhere on the way.
   */
  readonly destination: { label: string } & Partial<OnLine>;
  /**
   * Where the passenger gets on: on the trayecto, or at the origin if the vehicle picks them up
   * there. If the line passes it twice, `along` may depend on the vehicle that accepts the ride.
   */
  readonly meetingPoint: Place & OnLine;
  /**
   * Where the passenger gets off on the trayecto. Null with a free drop-off, or if the vehicle
   * drives to the destination itself.
   */
  readonly corridorDropoff: OnLine | null;
  readonly routeId: string;
  readonly direction: Direction;
  readonly partySize: number;
  readonly exclusive: boolean;
  readonly comfort: RideRequest['comfortPreference'];
  readonly pickupMode: RideRequest['pickupMode'];
  readonly arrivalMode: RideRequest['arrivalMode'];
  readonly fareUsdCents: number;
  readonly extraUsdCents: number;
  /** The surcharge for the night or a holiday, which `fareUsdCents` includes. */
  readonly timeSurcharge?: { kind: 'NIGHT' | 'HOLIDAY'; percent: number };
  /**
   * The only unit that may take the ride, or null if any may. An automatic request is open to the
   * others, too, after a while.
   */
  readonly aimedUnitId: string | null;
  /** A unit that isn't asked, because the passenger has just given up on it. */
  readonly excludedUnitId?: string;
  /** Whether the passenger asked for the next suitable vehicle, instead of choosing one. */
  readonly isAutomatic: boolean;
  /**
   * The quote that the ride was requested with. If the request is repeated, the quote shows that
   * the ride already exists.
   */
  readonly quoteId?: string;
  readonly paymentMethod: RidePayment['paymentMethod'];
  readonly exchangeRate: number;
  /** The agreed time of a reserved ride. Nobody is late before it. */
  readonly agreedAt?: number;
  /** No suitable vehicle was coming when the passenger asked, so the search lasts longer. */
  readonly isUncertain?: true;
}

/**
 * Default values for a ride with one seat and no options. Every new required field needs one here,
 * for the rides and reservations that were saved without it.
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

/** The trial run that a ride belongs to. Nobody pays for its rides. */
export interface Trial {
  readonly runId: string;
  readonly presentation: boolean;
}

/** A question to the passenger about an unexplained detour of the vehicle. */
export interface RouteReview {
  readonly id: string;
  readonly detectedAt: number;
  readonly answer: RouteAnswer | null;
}

export type RouteAnswer = 'REQUESTED_DETOUR' | 'NO_REQUEST' | 'EXTRA_PAYMENT_REQUESTED' | 'UNSURE';

/**
 * A passenger's ride, from the request to the rating. Passenger and driver each get their own view
 * of it.
 */
export interface Ride extends RideWishes {
  readonly id: string;
  readonly passengerId: string;
  /** Set on the rides of a trial run. */
  readonly trial?: Trial;
  /**
   * Kelto pays for the ride, because the passenger has earned a free one by inviting somebody. A
   * surcharge for another drop-off isn't included.
   */
  readonly isFree?: boolean;
  readonly status: RideRequest['status'];
  /** More detailed than `status` during the ride, and the same once it has ended. */
  readonly phase: RideRequest['ridePhase'];
  readonly unitId: string | null;
  /** The driver's journey in which the ride was accepted. */
  readonly journeyId: string | null;
  readonly createdAt: number;
  /** When the search ends if no driver accepts. */
  readonly expiresAt: number;
  readonly arrivedAt: number | null;
  readonly boardedAt: number | null;
  readonly dropoffArrivedAt: number | null;
  readonly endedAt: number | null;
  /**
   * Where the vehicle was when the ride ended, or before that, when the passenger reported getting
   * off. After the ride, the passenger sees this position instead of the current one.
   */
  readonly lastFix?: Fix;
  readonly paymentStatus: RidePayment['paymentStatus'];
  readonly paidAt: number | null;
  /**
   * Kelto's share of the price in percent, which depends on the driver's level. Null until the ride
   * is settled.
   */
  readonly commissionPercent: number | null;
  /**
   * Whose fault it is that the passenger wasn't picked up, if the driver ended the ride for that
   * reason. Null if it was nobody's fault.
   */
  readonly missedBy: 'DRIVER' | 'PASSENGER' | null;
  /** What the passenger is told if somebody else ended the ride without a trip. */
  readonly endReason: string;
  /** Why the passenger cancelled, if they said so. Only Kelto's staff can read it. */
  readonly cancelReason: CancelReason | null;
  /** Whether the vehicle still had the meeting point ahead of it when the driver accepted. */
  readonly wasAhead: boolean;
  /**
   * The driver reported their arrival while the vehicle was somewhere else, or before it was seen
   * again after a power cut, and it hasn't come near since.
   */
  readonly isArrivalFalse: boolean;
  /**
   * Whether the passenger requested the ride for somebody else. This is assumed if the first
   * precise position of their phone is far from the origin, until the phone is seen beside the
   * vehicle. Null until there is such a position.
   */
  readonly isForOther: boolean | null;
  /** The vehicle has driven past the meeting point, or left it, without the passenger. */
  readonly isMissed: boolean;
  /**
   * The driver's report that the passenger got on was refused, because the vehicle was far from the
   * passenger's phone, which may have been left at home, or from the meeting point.
   */
  readonly isBoardingRefused: boolean;
  /**
   * The driver was out of contact when the passenger cancelled, or both had been before. The app
   * suggests cancelling if nothing is heard from the vehicle.
   */
  readonly wasSilent: boolean;
  /**
   * Driver and passenger were out of contact at the same time before the passenger got on, as in a
   * power cut. Nobody knows then whether they met.
   */
  readonly isMeetingUnknown: boolean;
  /**
   * A driver accepted only after a long search. The passenger may have left in another way, and is
   * asked to cancel then.
   */
  readonly wasFoundLate: boolean;
  readonly stopRequest: StopNotice | null;
  readonly stopChange: StopChangeProposal | null;
  /** When the passenger reported getting off. */
  readonly dropoffReportedAt: number | null;
  /**
   * When a position suggested that the passenger had got off: that of their phone, or that of the
   * vehicle at the end of its line.
   */
  readonly dropoffSuggestedAt: number | null;
  /** What the passenger says about the payment and the arrival. */
  readonly confirmation: RideRequest['passengerTripConfirmation'];
  readonly routeReview?: RouteReview;
  /** Given by the passenger, 1 to 5. */
  readonly driverRating: number | null;
  readonly driverComment: string;
  /** Given by the driver, 1 to 5. */
  readonly passengerRating: number | null;
  /** The driver's comment on this rating, which only Kelto's staff can read. */
  readonly passengerComment: string;
}

/**
 * The starting values of a ride. They also fill in the fields that earlier versions didn't save.
 */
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
  cancelReason: null,
  wasAhead: false,
  isArrivalFalse: false,
  isForOther: null,
  isMissed: false,
  isBoardingRefused: false,
  wasSilent: false,
  isMeetingUnknown: false,
  wasFoundLate: false,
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

/** Whether the ride has a free drop-off: the passenger gets off wherever they like on the way. */
export const isFlexible = ({ destination }: Pick<Ride, 'destination'>): boolean =>
  destination.lat === undefined;

/** Where the passenger gets off. Null with a free drop-off. */
export function dropoffPoint(
  ride: Pick<Ride, 'destination' | 'arrivalMode' | 'corridorDropoff'>,
): OnLine | null {
  const { lat, lng, along } = ride.destination;
  if (ride.arrivalMode === 'CORRIDOR' && ride.corridorDropoff) return ride.corridorDropoff;
  if (lat === undefined || lng === undefined) return null;
  return { lat, lng, ...(along !== undefined && { along }) };
}

/**
 * What changes for a passenger aboard if their drop-off moves, or if they no longer want to get off
 * there: the vehicle may not be near it any more.
 */
export const awayFromDropoff = ({ phase }: Ride): Partial<Pick<Ride, 'phase'>> =>
  phase === 'NEAR_DESTINATION' ? { phase: 'IN_PROGRESS' } : {};

/**
 * The price of the ride. It doesn't include a surcharge for another drop-off that is paid
 * separately.
 */
export const totalCents = ({
  fareUsdCents,
  extraUsdCents,
}: Pick<Ride, 'fareUsdCents' | 'extraUsdCents'>): number =>
  tripTotalCents({ fareUsdCents, directExtraUsdCents: extraUsdCents });

const surchargeCents = ({ stopChange }: Ride): number =>
  stopChange?.surcharge?.status === 'PAID' ? stopChange.surcharge.cents : 0;

/** The price of the ride, including a surcharge for another drop-off once that has been paid. */
export const paidCents = (ride: Ride): number => totalCents(ride) + surchargeCents(ride);

/** The part of `paidCents` that the passenger pays. Kelto pays the rest of a free ride. */
export const ownCents = (ride: Ride): number =>
  ride.isFree ? surchargeCents(ride) : paidCents(ride);

/**
 * The surcharge for another drop-off that the driver still has to collect in cash, on a ride whose
 * fare was already paid.
 */
export function dueSurcharge({ stopChange }: Ride) {
  const surcharge = stopChange?.surcharge;
  return surcharge?.status === 'DUE' ? surcharge : null;
}

export const isUnpaidTrip = (ride: Ride): boolean =>
  ride.status === 'COMPLETED' && (ride.paymentStatus !== 'PAID' || dueSurcharge(ride) !== null);

/** Kelto's share of what was paid. Zero until the ride is settled. */
export const commissionCents = (ride: Ride): number =>
  percentOf(paidCents(ride), ride.commissionPercent ?? 0);

/** The key of an ended ride: its unit and the day on which it ended. */
export const dayOfRide = ({ unitId, endedAt }: Ride): string | null =>
  unitId && endedAt !== null ? `${unitId} ${scheduleDay(endedAt)}` : null;

/**
 * What an ended ride adds to its driver's totals. They are kept as a sum, because a driver may have
 * had thousands of rides.
 */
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

/** The last position of one of the passenger's phones, and what its movement shows. */
export interface PhoneFix extends Point {
  at: number;
  /** Metres; unknown on some phones. */
  accuracy: number | null;
  /** Whether the phone has sent a precise position before this one. */
  wasSure: boolean;
  /** The place where the phone has stayed for a while, and since when. */
  rest: Point & { since: number };
  /**
   * Where the phone and the vehicle were when the phone was first seen beside it. Null while the
   * phone isn't beside the waiting vehicle or moving along with it.
   */
  besideSince: { phone: Point; vehicle: Point } | null;
}

/** What the positions of the passenger's phones show. */
export interface PassengerFix {
  /**
   * The phones that have sent their position, by session. The passenger may have left one at home.
   */
  phones: ReadonlyMap<string, PhoneFix>;
  /** How many positions in a row were too far from the vehicle for a passenger who is aboard. */
  timesAway: number;
  /** The same, but counts only positions that are certain enough to end the ride without asking. */
  timesSurelyAway: number;
}

/** Which drivers are asked for a ride that doesn't have one yet. */
export interface Search {
  readonly walkSeconds: number;
  /** The units whose drivers have been asked. They keep the request until the search ends. */
  readonly asked: Set<string>;
  /** The units whose drivers can be asked now, the best one first. */
  order: readonly string[];
  orderedAt: number;
}
