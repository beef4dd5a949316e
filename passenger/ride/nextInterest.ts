import type { NextInterest } from '@/domain/rides';

const WISHES = ['routeId', 'targetZoneId', 'seats', 'comfort'] as const;

/**
 * Whether the service's promise to tell of the next vehicle is the one that was just asked for: when the request
 * never arrived, an older one for another vehicle may still stand.
 */
export const isInterestFor = (
  interest: NextInterest | null | undefined,
  asked: Partial<Pick<NextInterest, (typeof WISHES)[number]>>,
): interest is NextInterest =>
  interest != null && WISHES.every((wish) => interest[wish] === asked[wish]);
