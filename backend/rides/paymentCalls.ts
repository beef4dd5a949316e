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
 * A passenger who pays twice gets nothing for it, so they have to say that the first transfer was never made.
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
