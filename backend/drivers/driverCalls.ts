import type { FastifyRequest } from 'fastify';

import type { Api } from '../http/server';
import { notFound } from '../refusal';
import type { World } from '../world';
import type { Driver } from './driver';
import { driverRecord } from './driverRecord';

declare module 'fastify' {
  interface FastifyRequest {
    /** The caller's driver side, in the driver's calls. */
    driver: Driver;
  }
}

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
  api.get('/driver/me', async ({ account, driver, origin }) =>
    driverRecord(world, account, driver, origin),
  );
}
