import { Type } from '@sinclair/typebox';

import type { CompletedTrip } from '@/domain/passengers';
import { dayStart } from '@/domain/venezuelaTime';

import type { Account } from '../accounts/account';
import { iso } from '../clock';
import { OneOf } from '../http/schemas';
import type { Api } from '../http/server';
import { usd } from '../ledger/money';
import { townSince } from '../past/ownPast';
import { ownCents } from '../rides/ride';
import type { Ride } from '../rides/ride';
import type { World } from '../world';
import { dashboardOf } from './dashboard';

const Days = OneOf(7, 30, 90, 365);
const Period = Type.Object({ days: Type.Optional(Days) });
const Trips = Type.Object({
  activity: Type.Optional(Type.String()),
  days: Type.Optional(Days),
  limit: Type.Optional(Type.Integer({ minimum: 1, maximum: 100 })),
});
const MOST_TRIPS = 20;

/** The calls for a passenger's activity and completed trips. */
export function activityCalls(api: Api, world: World): void {
  const period = { schema: { querystring: Period } };
  const activity = async ({ id }: Account, days = 30) => {
    const since = dayStart(world.clock.now(), days - 1);
    return dashboardOf(await townSince(world, id, since), id, days);
  };
  api.get('/client/activity', period, async ({ account, query }) => activity(account, query.days));

  api.get('/client/trips', { schema: { querystring: Trips } }, async ({ account, query }) => {
    if (query.activity) return activity(account, query.days);
    const trips = (await townSince(world, account.id))
      .ridesOfPassenger(account.id)
      .filter(({ status }) => status === 'COMPLETED')
      .sort((a, b) => b.createdAt - a.createdAt);
    const items = trips.slice(0, query.limit ?? MOST_TRIPS);
    return { items: items.map((ride) => tripRecord(world, account, ride)), total: trips.length };
  });
}

function tripRecord(world: World, { favoriteDrivers }: Account, ride: Ride): CompletedTrip {
  const unit = world.units.get(ride.unitId);
  const account = world.accounts.get(unit?.driverId);
  // A deleted account stays under its id, but isn't a driver's any more.
  const driverId = account?.driver ? account.id : '';
  return {
    id: ride.id,
    originLabel: ride.origin.label,
    destinationLabel: ride.destination.label,
    createdAt: iso(ride.createdAt),
    completedAt: iso(ride.endedAt ?? ride.createdAt),
    partySize: ride.partySize,
    fareUsd: usd(ownCents(ride)),
    driver: {
      id: driverId,
      name: account?.name ?? 'Usuario eliminado',
      isFavorite: favoriteDrivers.includes(driverId),
    },
    unit: { plate: unit?.plate ?? '', code: unit?.code ?? '' },
  };
}
