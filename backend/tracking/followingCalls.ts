import { Type } from '@sinclair/typebox';

import { COMFORTS } from '@/domain/values';

import { needPassenger } from '../accounts/passenger';
import { iso } from '../clock';
import { Id, Latitude, Longitude, OneOf } from '../http/schemas';
import { NOTHING } from '../http/server';
import type { Api } from '../http/server';
import { notFound, notNow } from '../refusal';
import { ENDS_HERE, endsAt } from '../town/onLine';
import { directionToZone } from '../town/trayectos';
import type { World } from '../world';
import { alertId, interestOf, interestRecord, lookForUnit, postInterest } from './following';

const Here = { lat: Latitude, lng: Longitude };

const NewInterest = Type.Object({
  ...Here,
  routeId: Id,
  targetZoneId: Id,
  seats: Type.Integer({ minimum: 1, maximum: 4 }),
  comfort: OneOf(...COMFORTS, 'ANY'),
  minutes: OneOf(5, 10, 15, 30),
  excludeUnitId: Type.Optional(Id),
});
const NewAlert = Type.Object({
  ...Here,
  unitId: Id,
  radiusMeters: Type.Number({ minimum: 1, maximum: 50_000 }),
});

/**
 * The calls of passengers who want to know when the next suitable vehicle comes, or when a certain
 * unit is near.
 */
export function followingCalls(api: Api, world: World): void {
  api.get('/client/kelto/next-interest', async ({ account }) => {
    const interest = interestOf(world, account.id);
    return interest ? interestRecord(interest) : NOTHING;
  });

  const interest = { schema: { body: NewInterest } };
  api.post('/client/kelto/next-interest', interest, async ({ account, body }) => {
    needPassenger(account);
    const { routeId, targetZoneId, lat, lng, seats, comfort, minutes, excludeUnitId } = body;
    const direction = directionToZone(targetZoneId);
    if (direction?.trayecto.id !== routeId) throw notFound('No encontramos ese trayecto.');
    if (endsAt(direction, { lat, lng })) throw notNow(ENDS_HERE);
    const expiresAt = world.clock.now() + minutes * 60_000;
    const wish = { lat, lng, zoneId: targetZoneId, seats, comfort, expiresAt };
    const added = postInterest(world, {
      id: account.id,
      ...wish,
      ...(excludeUnitId && { excludeUnitId }),
    });
    lookForUnit(world, added);
    return interestRecord(added);
  });

  api.delete('/client/kelto/next-interest', async ({ account }) => {
    world.interests.remove(account.id);
    return {};
  });

  api.get('/client/proximity-alerts', async ({ account }) =>
    world.alertsOf(account.id).map(({ unitId, radiusMeters, createdAt }) => ({
      unitId,
      radiusMeters,
      createdAt: iso(createdAt),
    })),
  );

  api.post(
    '/client/proximity-alerts',
    { schema: { body: NewAlert } },
    async ({ account, body }) => {
      const unit = world.units.get(body.unitId);
      const isOther = unit && unit.driverId !== account.id;
      if (!isOther) throw notFound('No encontramos esa unidad.');
      const id = alertId(account.id, body.unitId);
      const createdAt = world.clock.now();
      world.proximityAlerts.remove(id);
      world.proximityAlerts.add({ id, accountId: account.id, createdAt, ...body });
      return {};
    },
  );

  const byUnit = { schema: { params: Type.Object({ unitId: Id }) } };
  api.delete('/client/proximity-alerts/:unitId', byUnit, async ({ account, params }) => {
    world.proximityAlerts.remove(alertId(account.id, params.unitId));
    return {};
  });
}
