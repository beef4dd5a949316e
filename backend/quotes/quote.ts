import type { RideWishes } from '../rides/ride';

/** A price that is guaranteed for a while, with the ride that it is for. */
export interface Quote {
  id: string;
  accountId: string;
  expiresAt: number;
  /** The time of a reserved ride. Null for a ride now. */
  scheduledAt: number | null;
  /** The trial run that the ride would belong to, or null. */
  runId: string | null;
  /**
   * The journey of the vehicle that the passenger chose, or null. The quote isn't valid for the
   * vehicle's next journey.
   */
  journeyId: string | null;
  /** What the passenger asked for, without the payment method. */
  wishes: Omit<RideWishes, 'paymentMethod'>;
}
