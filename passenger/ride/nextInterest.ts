import type { NextInterest } from '@/domain/rides';

const WISHES = ['routeId', 'targetZoneId', 'seats', 'comfort'] as const;

/**
 * Whether the service's alert for the next vehicle is the one that was just requested. If that
 * request never arrived, an older alert with other wishes may still be active.
 */
export const isInterestFor = (
  interest: NextInterest | null | undefined,
  asked: Partial<Pick<NextInterest, (typeof WISHES)[number]>>,
): interest is NextInterest =>
  interest != null && WISHES.every((wish) => interest[wish] === asked[wish]);
