import { Type } from '@sinclair/typebox';
import type { FastifyRequest } from 'fastify';

import { cleanEmail } from '../accounts/personalFields';
import { Id } from '../http/schemas';
import type { Api } from '../http/server';
import { notFound } from '../refusal';
import { activityOf } from '../units/workdays';
import type { World } from '../world';
import type { Driver } from './driver';
import { driverRecord } from './driverRecord';
import { DriverProfile } from './profileInput';
import { ratePassenger, ridesToRate } from './ratings';
import { reputationRecord } from './reputationRecord';
import { ridesOfDriver } from './standing';

declare module 'fastify' {
  interface FastifyRequest {
    /** The caller's driver side, in the driver's calls. */
    driver: Driver;
  }
}

const Rating = Type.Object({
  rating: Type.Integer({ minimum: 1, maximum: 5 }),
  comment: Type.Optional(Type.String({ maxLength: 500 })),
});

/** Makes every call of this scope a driver's call. */
export function driversOnly(api: Api): void {
  api.decorateRequest('driver');
  api.addHook('onRequest', async (request: FastifyRequest) => {
    const { driver } = request.account;
    if (!driver) throw notFound('Tu cuenta no tiene la modalidad conductor.');
    request.driver = driver;
  });
}

export function driverCalls(api: Api, world: World): void {
  const { accounts } = world;

  api.get('/driver/me', async ({ account, driver, origin }) =>
    driverRecord(world, account, driver, origin),
  );

  const profile = { schema: { body: DriverProfile } };
  api.put('/driver/profile', profile, async ({ account, driver, body }) => {
    const email = cleanEmail(body.email);
    const phone = body.phone.trim();
    accounts.refuseTaken({ email, phone }, account);
    accounts.update(account, {
      name: body.name.trim(),
      email,
      phone,
      driver: {
        ...driver,
        emergencyPhone: body.emergencyPhone.trim(),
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
    ridesToRate(world, account.id).map(({ id, passengerId, destination }) => ({
      id,
      passengerName: accounts.get(passengerId)?.name ?? 'Usuario eliminado',
      destinationLabel: destination.label,
    })),
  );

  const rate = { schema: { params: Type.Object({ id: Id }), body: Rating } };
  api.post('/driver/ride-requests/:id/rate-passenger', rate, async ({ account, params, body }) => {
    const ride = ridesOfDriver(world, account.id).find(({ id }) => id === params.id);
    if (!ride) throw notFound('No encontramos ese viaje entre los tuyos.');
    ratePassenger(world, ride, body.rating, body.comment?.trim());
    return {};
  });
}
