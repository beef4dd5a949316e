import type { Place, Point } from '@/domain/geometry';
import type { RidePayment } from '@/domain/payments';
import type { RideRequest } from '@/domain/rides';
import type { Direction } from '@/domain/values';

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
  readonly paymentMethod: RidePayment['paymentMethod'];
  readonly exchangeRate: number;
}

/** One record for both sides: passenger and driver read projections of it. */
export interface Ride extends RideWishes {
  readonly id: string;
  readonly passengerId: string;
  readonly status: RideRequest['status'];
  /** Finer than the status while a ride lives; the same word once it has ended. */
  readonly phase: RideRequest['ridePhase'];
  readonly unitId: string | null;
  readonly createdAt: number;
  /** End of the search. */
  readonly expiresAt: number;
  readonly arrivedAt: number | null;
  readonly boardedAt: number | null;
  readonly endedAt: number | null;
  readonly paymentStatus: RidePayment['paymentStatus'];
  readonly paidAt: number | null;
}
