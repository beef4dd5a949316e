import { Type } from '@sinclair/typebox';

import { Id } from '../http/schemas';
import type { Api } from '../http/server';
import { ridePaymentRecord } from '../orders/orderRecord';
import { renewFare } from '../orders/orders';
import { townOfRide } from '../past/ownPast';
import type { World } from '../world';
import { ownRide } from './ownRides';

const OneRide = Type.Object({ id: Id });
/**
 * To get another order, passengers must state that they never made the first transfer, so that they
 * don't pay twice by mistake.
 */
const Renewal = Type.Object({ confirmedUnpaid: Type.Literal(true) });

export function ridePaymentCalls(api: Api, world: World): void {
  const one = { schema: { params: OneRide } };
  api.get('/client/ride-requests/:id/payment', one, async ({ account, params }) => {
    const around = await townOfRide(world, account.id, params.id);
    const { town, ride } = ownRide(around, account.id, params.id);
    return ridePaymentRecord(town, ride);
  });

  const renew = { schema: { params: OneRide, body: Renewal } };
  api.post('/client/ride-requests/:id/payment/renew', renew, async ({ account, params }) => {
    const { town, ride } = ownRide(world, account.id, params.id);
    renewFare(town, ride);
    return ridePaymentRecord(town, ride);
  });
}
