import type { RideQuote } from '@/domain/rides';

type Offered = Omit<
  Extract<RideQuote, { available: true }>,
  'available' | 'coverageAvailable' | 'availabilityStatus'
>;
type Refused = Extract<RideQuote, { available: false }>;

/** The service's answer. Any field may be missing. */
export type Quote = Partial<Offered> & {
  available?: boolean;
  coverageAvailable?: boolean;
  availabilityStatus?: Refused['availabilityStatus'];
  code?: string;
  message?: string;
};
