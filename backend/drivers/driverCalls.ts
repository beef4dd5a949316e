import { Type } from '@sinclair/typebox';
import type { FastifyRequest } from 'fastify';

import type { Account } from '../accounts/account';
import { cleanEmail } from '../accounts/personalFields';
import { changePerson } from '../accounts/personChange';
import { Id } from '../http/schemas';
import type { Api } from '../http/server';
import { notFound } from '../refusal';
import { publicPlaces } from '../rides/publicPlaces';
import { activityOf } from '../units/workdays';
import type { World } from '../world';
import { rideOfDriver } from './career';
import type { Driver } from './driver';
import { driverRecord } from './driverRecord';
import { DriverProfile } from './profileInput';
import { ratePassenger, ridesToRate } from './ratings';
import { reputationRecord } from './reputationRecord';

declare module 'fastify' {
  interface FastifyRequest {
    /** The driver's part of the caller's account. Only the driver's calls have it. */
    readonly driver: Driver;
  }
}

const Rating = Type.Object({
  rating: Type.Integer({ minimum: 1, maximum: 5 }),
  comment: Type.Optional(Type.String({ maxLength: 500 })),
});

/** Lets only drivers use the calls of this scope. */
export function driversOnly(api: Api): void {
  // Read it each time: while a call is waiting, for example for a photo, the payout account may
  // change.
  api.decorateRequest('driver', {
    getter(this: FastifyRequest) {
      return driverOf(this.account);
    },
  });
  api.addHook('onRequest', async ({ account }) => void driverOf(account));
}

function driverOf({ driver }: Account): Driver {
  if (driver) return driver;
  throw notFound('Tu cuenta no tiene la modalidad conductor.');
}

export function driverCalls(api: Api, world: World): void {
  const { accounts } = world;

  api.get('/driver/me', async ({ account, driver, origin }) =>
    driverRecord(world, account, driver, origin),
  );

  const profile = { schema: { body: DriverProfile } };
  api.put('/driver/profile', profile, async ({ account, driver, body }) => {
    const emergencyPhone = body.emergencyPhone.trim();
    changePerson(world, account, {
      name: body.name.trim(),
      email: cleanEmail(body.email),
      phone: body.phone.trim(),
      // A new contact applies to both modes.
      ...(emergencyPhone !== driver.emergencyPhone && { emergencyPhone }),
      driver: {
        ...driver,
        emergencyPhone,
        city: body.city.trim(),
        address: body.address.trim(),
        updatedAt: world.clock.now(),
      },
    });
    return {};
  });

  api.get('/driver/activity', async ({ account }) => activityOf(world, account.id));
  api.get('/driver/reputation', async ({ account }) => reputationRecord(world, account));

  api.get('/driver/ratings/pending', async ({ account }) =>
    ridesToRate(world, account.id).map((ride) => ({
      id: ride.id,
      passengerName: accounts.get(ride.passengerId)?.name ?? 'Usuario eliminado',
      destinationLabel: publicPlaces(ride).dropoff.label,
    })),
  );

  const rate = { schema: { params: Type.Object({ id: Id }), body: Rating } };
  api.post('/driver/ride-requests/:id/rate-passenger', rate, async ({ account, params, body }) => {
    const ride = rideOfDriver(world, account.id, params.id);
    if (!ride) throw notFound('No encontramos ese viaje entre los tuyos.');
    ratePassenger(world, ride, body.rating, body.comment?.trim());
    return {};
  });
}
