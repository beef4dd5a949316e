import type { RideWishes } from '../rides/ride';

/** A price that the service stands by for a while, with everything that it was asked for. */
export interface Quote {
  id: string;
  accountId: string;
  expiresAt: number;
  /** For a ride at that time; null for one now. */
  scheduledAt: number | null;
  /** The trial run that it counts in. */
  runId: string | null;
  /** The journey of the chosen vehicle: on its next one the quote is worth nothing. */
  journeyId: string | null;
  /** The ride, but for how it is paid. */
  wishes: Omit<RideWishes, 'paymentMethod'>;
}
