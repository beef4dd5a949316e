import { Type } from '@sinclair/typebox';

import { Id, Latitude, Longitude, OptionalNumber } from '../http/schemas';
import { NOTHING } from '../http/server';
import type { Api } from '../http/server';
import { notNow } from '../refusal';
import type { World } from '../world';
import { knownRide, liveRideOf, ownRide } from './ownRides';
import { followPassenger } from './passengerPosition';
import { rideRecord } from './rideRecord';
import { cancelByPassenger, isLive } from './rides';

const OneRide = Type.Object({ id: Id });
const PassengerPosition = Type.Object({
  lat: Latitude,
  lng: Longitude,
  speed: OptionalNumber,
  accuracy: OptionalNumber,
  capturedAt: Type.Optional(Type.String()),
  autoBoardingDetection: Type.Optional(Type.Boolean()),
  dropoffDetection: Type.Optional(Type.Boolean()),
  autoDropoffDetection: Type.Optional(Type.Boolean()),
});

export function rideCalls(api: Api, world: World): void {
  api.get('/client/ride-requests/active', async ({ account, origin }) => {
    const live = liveRideOf(world, account.id);
    return live ? rideRecord(live.town, live.ride, origin) : NOTHING;
  });

  const byId = { schema: { params: OneRide } };
  api.get('/client/ride-requests/:id', byId, async ({ account, params, origin }) => {
    const { town, ride } = knownRide(world, account.id, params.id);
    return rideRecord(town, ride, origin);
  });

  api.delete('/client/ride-requests/:id', byId, async ({ account, params, origin }) => {
    const { town, ride } = ownRide(world, account.id, params.id);
    cancelByPassenger(town, ride);
    return rideRecord(town, ride, origin);
  });

  const post = { schema: { params: OneRide, body: PassengerPosition } };
  api.post(
    '/client/ride-requests/:id/location',
    post,
    async ({ account, params, body, origin }) => {
      const { town, ride } = ownRide(world, account.id, params.id);
      // The phone's background task stops posting on a 409; a screen that watches the ride goes on.
      const isWatched = body.autoBoardingDetection !== undefined || body.dropoffDetection;
      if (!isLive(ride) || (ride.status === 'PICKED_UP' && !isWatched)) {
        throw notNow('Este viaje ya no necesita tu ubicación.');
      }
      followPassenger(town, ride, body);
      return rideRecord(town, ride, origin);
    },
  );
}
