import { Type } from '@sinclair/typebox';

import { Id, OneOf } from '../http/schemas';
import type { Api } from '../http/server';
import { ownUnit } from '../units/units';
import type { World } from '../world';
import {
  arriveAtStop,
  completeFreeDropoff,
  completeStop,
  confirmStopPayment,
  missAtStop,
} from './stopActions';
import { answerStopChange, answerStopRequest, acceptedRide } from './stopChanges';

const OneRequest = Type.Object({ unitId: Id, requestId: Id });
const OneStop = Type.Object({ unitId: Id, stopId: Id });
const Cents = Type.Integer({ minimum: 0 });
const Cash = Type.Object({
  cashOutcome: Type.Optional(OneOf('RECEIVED', 'NOT_RECEIVED')),
  expectedTotalCents: Type.Optional(Cents),
});

/** The driver's calls for stops, for cash and for what passengers aboard ask for. */
export function stopCalls(api: Api, world: World): void {
  const base = '/driver/units/:unitId';
  const stop = `${base}/kelto-stops/:stopId`;
  api.post(`${stop}/arrive`, { schema: { params: OneStop } }, async ({ account, params }) => {
    arriveAtStop(world, ownUnit(world, account, params.unitId), params.stopId);
    return {};
  });

  const cash = { schema: { params: OneStop, body: Cash } };
  api.post(`${stop}/complete`, cash, async ({ account, params, body }) => {
    completeStop(world, ownUnit(world, account, params.unitId), params.stopId, body);
    return {};
  });
  api.post(`${stop}/flexible-dropoff`, cash, async ({ account, params, body }) => {
    completeFreeDropoff(world, ownUnit(world, account, params.unitId), params.stopId, body);
    return {};
  });

  const miss = {
    schema: { params: OneStop, body: Type.Object({ driverDidNotPickup: Type.Boolean() }) },
  };
  api.post(`${stop}/no-show`, miss, async ({ account, params, body }) => {
    const unit = ownUnit(world, account, params.unitId);
    missAtStop(world, unit, params.stopId, body.driverDidNotPickup);
    return {};
  });

  const confirm = {
    schema: { params: OneStop, body: Type.Object({ expectedTotalCents: Cents }) },
  };
  api.post(`${stop}/payment/confirm`, confirm, async ({ account, params, body }) => {
    const unit = ownUnit(world, account, params.unitId);
    confirmStopPayment(world, unit, params.stopId, body.expectedTotalCents);
    return {};
  });

  const notice = {
    schema: {
      params: OneRequest,
      body: Type.Object({
        action: OneOf('ACK', 'CONTINUES'),
        noticeId: Id,
      }),
    },
  };
  api.post(
    `${base}/ride-requests/:requestId/stop-request`,
    notice,
    async ({ account, params, body }) => {
      const unit = ownUnit(world, account, params.unitId);
      answerStopRequest(world, acceptedRide(world, unit, params.requestId), body);
      return {};
    },
  );

  const change = {
    schema: {
      params: OneRequest,
      body: Type.Object({
        proposalId: Id,
        decision: OneOf('ACCEPT', 'REJECT', 'COLLECT'),
        expectedExtraCents: Type.Optional(Cents),
      }),
    },
  };
  api.post(
    `${base}/ride-requests/:requestId/stop-change`,
    change,
    async ({ account, params, body }) => {
      const unit = ownUnit(world, account, params.unitId);
      answerStopChange(world, acceptedRide(world, unit, params.requestId), body);
      return {};
    },
  );
}
