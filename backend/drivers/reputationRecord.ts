import type { DriverReputation } from '@/domain/drivers';
import type { Badge } from '@/domain/values';

import type { Account } from '../accounts/account';
import type { World } from '../world';
import { LEVELS } from './levels';
import type { Level } from './levels';
import { standingOf } from './standing';
import type { Reached } from './standing';

const NEW_UNTIL_TRIPS = 10;

export function reputationRecord(world: World, account: Account): DriverReputation {
  const standing = standingOf(world, account.id);
  const { completedTrips, ratingCount, ratingAverage, pickupReports, level, nextLevel } = standing;
  const { reliabilityPct, memberDays, reached } = standing;
  const days = world.unitsOfDriver(account.id).flatMap(({ id }) => world.pastDaysOfUnit(id));
  return {
    ratingCount,
    ratingAverage,
    passengerRating: ratingAverage,
    completedTrips,
    completedJourneys: days.length,
    cancelledJourneys: pickupReports,
    isNew: completedTrips < NEW_UNTIL_TRIPS,
    reliabilityPct,
    memberDays,
    levelKey: level.key,
    levelName: level.label,
    commissionLabel: level.label,
    commissionPercent: level.percent,
    debtLimitUsd: level.debtLimitUsd,
    pickupReports,
    // Nobody investigates reports yet, so none is confirmed.
    pickupConfirmed: 0,
    tiers: LEVELS.map((each) => ({ ...each })),
    nextTier: nextLevel && nextTier(nextLevel, reached),
    badges: badges(standing),
  };
}

function nextTier({ percent, ...next }: Level, reached: Reached): DriverReputation['nextTier'] {
  const missing = (name: keyof Reached) => Math.max(0, next[name] - reached[name]);
  return {
    ...next,
    commissionPercent: percent,
    tripsRemaining: missing('minTrips'),
    ratingsRemaining: missing('minRatings'),
    scoreRemaining: Math.round(missing('minScore') * 100) / 100,
    reliabilityRemaining: missing('minReliability'),
    daysRemaining: missing('minDays'),
  };
}

function badges({ completedTrips, ratingAverage, ratingCount }: ReturnType<typeof standingOf>) {
  const rows: [isReached: boolean, badge: Badge][] = [
    [completedTrips >= 100, { key: 'TRIPS_100', icon: 'car-sport-outline', label: '100 viajes' }],
    [
      ratingCount >= 10 && ratingAverage >= 4.5,
      { key: 'LOVED', icon: 'star-outline', label: 'Muy bien calificado' },
    ],
  ];
  return rows.filter(([isReached]) => isReached).map(([, badge]) => badge);
}
