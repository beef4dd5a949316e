import type { ClientReputation } from '@/domain/passengers';

import { average } from '../drivers/standing';
import type { Api } from '../http/server';
import { townSince } from '../past/ownPast';
import type { Ride } from '../rides/ride';
import type { World } from '../world';

/** A cancellation counts a quarter as much as a no-show, for which a seat was kept. */
const CANCELLATION_WEIGHT = 0.25;
const LEVELS = [
  { from: 4.5, label: 'Excelente' },
  { from: 4, label: 'Muy buena' },
  { from: 3, label: 'Buena' },
  { from: 0, label: 'Por mejorar' },
];

export function reputationCalls(api: Api, world: World): void {
  api.get('/client/reputation', async ({ account }) =>
    passengerReputation(await townSince(world, account.id), account.id),
  );
}

/**
 * Whether the passenger cancelled while a driver was on the way. It doesn't count if the driver or
 * the service ended the ride, or if the driver had accepted late, had driven past, was out of
 * contact, or had reported their arrival from somewhere else.
 */
const wasGivenUp = (ride: Ride) =>
  ride.status === 'CANCELLED' &&
  ride.unitId !== null &&
  ride.missedBy !== 'DRIVER' &&
  !ride.endReason &&
  !(ride.wasFoundLate || ride.isMissed || ride.wasSilent || ride.isArrivalFalse);

/**
 * Half of the score comes from the drivers' ratings, and half from how often the passenger was
 * there.
 */
function passengerReputation(world: World, accountId: string): ClientReputation {
  const rides = world.ridesOfPassenger(accountId);
  const ratings = rides.flatMap(({ passengerRating }) => passengerRating ?? []);
  const completedTrips = rides.filter(({ status }) => status === 'COMPLETED').length;
  const absences = rides.filter(
    ({ status, missedBy }) => status === 'NO_SHOW' && missedBy === 'PASSENGER',
  ).length;
  const cancelled = rides.filter(wasGivenUp).length;
  const cancellations = absences + cancelled;
  const failures = absences + CANCELLATION_WEIGHT * cancelled;
  // Count one more trip. Otherwise, a newcomer's first cancellation would leave them with 0 %.
  const trips = completedTrips + 1;
  const reliability = trips / (trips + failures);
  const isNew = completedTrips + cancellations === 0;
  const allStars = ratings.reduce((sum, rating) => sum + rating, 0);
  const ratingAverage = average(allStars, ratings.length);
  const stars = ratings.length > 0 ? ratingAverage : 5;
  const score = Math.round((stars / 2 + (5 * reliability) / 2) * 10) / 10;
  return {
    score,
    label: isNew ? 'Cuenta nueva' : (LEVELS.find(({ from }) => score >= from)?.label ?? ''),
    isNew,
    reliabilityPct: Math.round(100 * reliability),
    completedTrips,
    cancellations,
    ratingAverage,
    ratingCount: ratings.length,
    badges: [
      ...(completedTrips >= 20
        ? [{ key: 'FREQUENT', icon: 'car-sport-outline', label: 'Viaja seguido' }]
        : []),
      ...(!isNew && cancellations === 0
        ? [{ key: 'ALWAYS_THERE', icon: 'checkmark-circle-outline', label: 'Nunca falta' }]
        : []),
    ],
    explanation:
      'Depende de cómo te califican tus conductores y de cuántas veces llegaste al punto de encuentro.',
  };
}
