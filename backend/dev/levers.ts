import { Type } from '@sinclair/typebox';

import { OFFERED_PAYMENT_METHODS } from '@/domain/tripPayment';

import type { Outbox } from '../accounts/outbox';
import { endDemoRun } from '../demo/demoRuns';
import { openDemoRun } from '../demo/demoTown';
import { decideApplication } from '../drivers/applications';
import { raiseCharge } from '../fares/fareCharges';
import { confirmPayout } from '../finance/payouts';
import { hasDeskKey, isFromDesk } from '../http/deskKey';
import { Id, OneOf } from '../http/schemas';
import type { Api } from '../http/server';
import type { LegalDocuments } from '../legal/documents';
import { directions } from '../maps/directions';
import { askedPoint } from '../maps/mapCalls';
import { endOrder, payOrder, refuseReport, reviewOrder } from '../orders/orders';
import type { Pictures } from '../pictures/pictures';
import { Refusal, notFound, notNow } from '../refusal';
import { createRide } from '../rides/rides';
import type { Simulation } from '../sim/simulation';
import { drivingWay } from '../town/roads';
import type { World } from '../world';
import { rideForTest, takeStep } from './rideLevers';

const Decision = Type.Object({
  email: Type.String(),
  status: OneOf('UNDER_REVIEW', 'CHANGES_REQUIRED', 'APPROVED', 'REJECTED'),
  reviewComment: Type.Optional(Type.String()),
  changesRequested: Type.Optional(Type.Array(Type.String())),
});
const Notice = Type.Object({
  email: Type.String(),
  type: OneOf('DANGER', 'WARNING', 'SUCCESS', 'INFO'),
  title: Type.String(),
  message: Type.String(),
});
const Edition = Type.Object({ type: OneOf('DRIVER_TERMS', 'PASSENGER_TERMS', 'PRIVACY_POLICY') });
const NewRide = Type.Object({
  email: Type.String(),
  paymentMethod: Type.Optional(OneOf(...OFFERED_PAYMENT_METHODS)),
  routeId: Type.Optional(Id),
  seats: Type.Optional(Type.Integer({ minimum: 1, maximum: 4 })),
});
const TownChange = Type.Object({
  drivers: Type.Optional(Type.Boolean()),
  passengers: Type.Optional(Type.Boolean()),
  speed: Type.Optional(Type.Number({ minimum: 1, maximum: 4 })),
  vehicles: Type.Optional(Type.Integer({ minimum: 0, maximum: 200 })),
});
const NewCharge = Type.Object({
  email: Type.String(),
  amountUsd: Type.Number({ minimum: 0.01, maximum: 100 }),
});
const Trial = Type.Object({
  email: Type.String(),
  scope: Type.Optional(OneOf('PUBLIC', 'INDIVIDUAL')),
  direction: Type.Optional(OneOf('IDA', 'VUELTA', 'BOTH')),
  minutes: Type.Optional(Type.Number({ exclusiveMinimum: 0, maximum: 1440 })),
  presentation: Type.Optional(Type.Boolean()),
  end: Type.Optional(Type.Boolean()),
});
const Way = Type.Object({ origin: Type.String(), destination: Type.String() });
const OrderStep = Type.Object({ status: OneOf('PAID', 'REVIEW', 'EXPIRED') });
const PaidOut = Type.Object({ reference: Type.Optional(Type.String({ maxLength: 40 })) });
const Step = Type.Object({
  step: OneOf('MATCH', 'ARRIVE', 'BOARD', 'COMPLETE', 'CANCEL', 'MISSED', 'DETOUR'),
});

interface Parts {
  world: World;
  legal: LegalDocuments;
  pictures: Pictures;
  outbox: Outbox;
  simulation: Simulation;
  reset: () => void;
  deskKey?: string;
}

/** The developer's calls, for the controls next to the simulated phones. */
export function devLevers(api: Api, parts: Parts): void {
  const { world, legal, outbox, simulation, reset, deskKey } = parts;

  api.addHook('onRequest', async (request) => {
    if (!isFromDesk(request) || !hasDeskKey(request, deskKey)) {
      throw new Refusal(403, 'Solo para el desarrollo en este equipo.');
    }
  });

  const accountOf = (email: string) => {
    const account = world.accounts.find(email);
    if (!account) throw notFound('No hay ninguna cuenta con ese correo.');
    return account;
  };

  api.get('/dev/outbox', async () => outbox.mails);

  // The simulated navigation has no map of its own, and asks here for the route.
  api.get('/dev/way', { schema: { querystring: Way } }, async ({ query }) =>
    directions(drivingWay(world.life, askedPoint(query.origin), askedPoint(query.destination))),
  );

  api.post('/dev/applications', { schema: { body: Decision } }, async ({ body }) => {
    await decideApplication(parts, accountOf(body.email), body);
    return {};
  });

  api.post('/dev/legal', { schema: { body: Edition } }, async ({ body }) => {
    const { version } = legal.renew(body.type);
    return { version };
  });

  api.post('/dev/notices', { schema: { body: Notice } }, async ({ body }) => {
    const { email, type: kind, title, message } = body;
    world.raise({ type: 'service-notice', account: accountOf(email), kind, title, message });
    return {};
  });

  api.post('/dev/rides', { schema: { body: NewRide } }, async ({ body }) => {
    const passenger = accountOf(body.email);
    return { id: createRide(world, passenger.id, rideForTest(world, body)).id };
  });

  api.post('/dev/fare-charges', { schema: { body: NewCharge } }, async ({ body }) => {
    const accountId = accountOf(body.email).id;
    const others = world.units.all().filter(({ driverId }) => driverId !== accountId);
    const unit = others.find(({ workday }) => workday) ?? others[0];
    if (!unit) throw notNow('No hay ninguna unidad.');
    const cents = Math.round(body.amountUsd * 100);
    return { id: raiseCharge(world, { accountId, unit, cents }).id };
  });

  const moveOrder = { schema: { params: Type.Object({ id: Id }), body: OrderStep } };
  api.post('/dev/orders/:id', moveOrder, async ({ params, body }) => {
    const order = world.orders.get(params.id);
    if (!order) throw notFound('No hay ninguna orden con ese id.');
    if (body.status === 'PAID') payOrder(world, order);
    if (body.status === 'REVIEW') reviewOrder(world, order);
    if (body.status === 'EXPIRED') {
      if (order.status === 'REVIEW') refuseReport(world, order);
      else endOrder(world, order, 'EXPIRED');
    }
    return { status: order.status };
  });

  // Without a simulated bank, somebody pays these payouts by hand and then marks them as paid.
  api.get('/dev/payouts', async () => world.payouts.all().filter(({ paidAt }) => paidAt === null));
  const paid = { schema: { params: Type.Object({ id: Id }), body: PaidOut } };
  api.post('/dev/payouts/:id', paid, async ({ params, body }) => {
    const payout = world.payouts.get(params.id);
    if (!payout) throw notFound('No hay ninguna liquidación con ese id.');
    confirmPayout(world, payout, body.reference);
    return { paidAt: payout.paidAt };
  });

  const step = { schema: { params: Type.Object({ id: Id }), body: Step } };
  api.post('/dev/rides/:id', step, async ({ params, body }) => {
    const ride = world.rides.get(params.id);
    if (!ride) throw notFound('No hay ningún viaje con ese id.');
    takeStep(world, ride, body.step);
    return { status: ride.status, phase: ride.phase };
  });

  api.post('/dev/demo-session', { schema: { body: Trial } }, async ({ body }) => {
    const { email, end, scope = 'INDIVIDUAL', direction = 'BOTH', minutes = 15 } = body;
    const { presentation } = body;
    const { id } = accountOf(email);
    if (end) {
      endDemoRun(world, id);
      return {};
    }
    return { runId: openDemoRun(world, id, { scope, direction, minutes, presentation }).id };
  });

  api.post('/dev/simulation', { schema: { body: TownChange } }, async ({ body }) => {
    simulation.change(body);
    return world.life;
  });

  api.post('/dev/reset', async () => {
    reset();
    return {};
  });
}
