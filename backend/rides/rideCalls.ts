import { Type } from '@sinclair/typebox';

import type { Account } from '../accounts/account';
import { Id, Latitude, Longitude, OptionalNumber } from '../http/schemas';
import { NOTHING } from '../http/server';
import type { Api } from '../http/server';
import { notFound, notNow } from '../refusal';
import type { World } from '../world';
import { followPassenger } from './passengerPosition';
import type { Ride } from './ride';
import { rideRecord } from './rideRecord';
import { cancelByPassenger, isLive, liveRideOf } from './rides';

const OneRide = Type.Object({ id: Id });
const Withdrawal = Type.Object({ reason: Type.Optional(Type.String()) });
const PassengerPosition = Type.Object({
  lat: Latitude,
  lng: Longitude,
  speed: OptionalNumber,
  accuracy: OptionalNumber,
  capturedAt: Type.Optional(Type.String()),
  autoBoardingDetection: Type.Optional(Type.Boolean()),
  dropoffDetection: Type.Optional(Type.Boolean()),
});

export function rideCalls(api: Api, world: World): void {
  api.get('/client/ride-requests/active', async ({ account, origin }) => {
    const ride = liveRideOf(world, account.id);
    return ride ? rideRecord(world, ride, origin) : NOTHING;
  });

  const byId = { schema: { params: OneRide } };
  api.get('/client/ride-requests/:id', byId, async ({ account, params, origin }) =>
    rideRecord(world, ownRide(world, account, params.id), origin),
  );

  const withdrawal = { schema: { params: OneRide, querystring: Withdrawal } };
  api.delete('/client/ride-requests/:id', withdrawal, async ({ account, params, origin }) => {
    const ride = ownRide(world, account, params.id);
    cancelByPassenger(world, ride);
    return rideRecord(world, ride, origin);
  });

  const post = { schema: { params: OneRide, body: PassengerPosition } };
  api.post(
    '/client/ride-requests/:id/location',
    post,
    async ({ account, params, body, origin }) => {
      const ride = ownRide(world, account, params.id);
      // The phone's background task stops posting on a 409; a screen that watches the ride goes on.
      const isWatched = body.autoBoardingDetection !== undefined || body.dropoffDetection;
      if (!isLive(ride) || (ride.status === 'PICKED_UP' && !isWatched)) {
        throw notNow('Este viaje ya no necesita tu ubicación.');
      }
      followPassenger(world, ride, body);
      return rideRecord(world, ride, origin);
    },
  );
}

/** Somebody else's ride doesn't exist for the caller. */
export function ownRide(world: World, passenger: Account, id: string): Ride {
  const ride = world.rides.get(id);
  if (ride?.passengerId === passenger.id) return ride;
  throw notFound('No encontramos ese viaje.');
}
