import { Type } from '@sinclair/typebox';

import { Id, Latitude, Longitude, Text } from '../http/schemas';
import type { Api } from '../http/server';
import type { World } from '../world';
import { ownRide } from './rideCalls';
import { rideRecord } from './rideRecord';
import { answerReview } from './routeReview';
import {
  askForStop,
  callForHelp,
  decideStopChange,
  quoteStopChange,
  rateDriver,
  reportDropoff,
  stateTrip,
  withdrawStop,
} from './tripWishes';

const oneOf = <const T extends string>(...words: T[]) =>
  Type.Union(words.map((word) => Type.Literal(word)));
const Somewhere = Type.Object({ lat: Latitude, lng: Longitude });

const Rating = Type.Object({
  rating: Type.Integer({ minimum: 1, maximum: 5 }),
  comment: Type.Optional(Type.String({ maxLength: 300 })),
});
const StopWish = Type.Object({
  action: oneOf('REQUEST', 'CANCEL'),
  mode: oneOf('NEXT', 'POINT'),
  noticeId: Id,
  point: Type.Optional(Somewhere),
});
const Statement = Type.Object({
  kind: oneOf('PAYMENT', 'ARRIVAL'),
  answer: Type.Boolean(),
  expectedTotalCents: Type.Union([Type.Integer(), Type.Null()]),
});
const Destination = Type.Object({ ...Somewhere.properties, label: Text(1, 300) });
const RouteReport = Type.Object({
  incidentId: Id,
  answer: oneOf('REQUESTED_DETOUR', 'NO_REQUEST', 'EXTRA_PAYMENT_REQUESTED', 'UNSURE'),
});
const Decision = Type.Object({ proposalId: Id, decision: oneOf('REQUEST', 'CANCEL') });

/** What a passenger does during a ride and after it. */
export function tripCalls(api: Api, world: World): void {
  const params = Type.Object({ id: Id });
  const base = '/client/ride-requests/:id';

  const rating = { schema: { params, body: Rating } };
  api.post(`${base}/rate`, rating, async ({ account, params: { id }, body, origin }) => {
    const ride = ownRide(world, account, id);
    rateDriver(world, ride, body.rating, body.comment ?? '');
    return rideRecord(world, ride, origin);
  });

  api.post(
    `${base}/confirm-dropoff`,
    { schema: { params } },
    async ({ account, params: { id } }) => {
      const reportedAt = reportDropoff(world, ownRide(world, account, id));
      return { status: 'AWAITING_DRIVER', reportedAt: new Date(reportedAt).toISOString() };
    },
  );

  const stop = { schema: { params, body: StopWish } };
  api.post(`${base}/stop-request`, stop, async ({ account, params: { id }, body }) => {
    const ride = ownRide(world, account, id);
    return body.action === 'CANCEL'
      ? withdrawStop(world, ride, body.noticeId)
      : askForStop(world, ride, body);
  });

  const statement = { schema: { params, body: Statement } };
  api.post(`${base}/trip-confirmation`, statement, async ({ account, params: { id }, body }) => {
    const ride = ownRide(world, account, id);
    stateTrip(world, ride, body);
    return ride.confirmation;
  });

  const report = {
    schema: { params, body: Type.Object({ note: Type.String({ maxLength: 500 }) }) },
  };
  api.post(`${base}/emergency`, report, async ({ account, params: { id }, body }) => {
    const ticket = callForHelp(world, ownRide(world, account, id), body.note);
    const { emergencyPhone } = account;
    return { supportTicketId: ticket.id, ...(emergencyPhone && { emergencyPhone }) };
  });

  api.get(`${base}/route-review`, { schema: { params } }, async ({ account, params: { id } }) => {
    const { routeReview } = ownRide(world, account, id);
    if (!routeReview || routeReview.answer) return { review: null };
    return { review: { id: routeReview.id, detectedAt: routeReview.detectedAt } };
  });

  const answer = { schema: { params, body: RouteReport } };
  api.post(`${base}/route-review`, answer, async ({ account, params: { id }, body }) => {
    answerReview(world, ownRide(world, account, id), body.incidentId, body.answer);
    return { received: true };
  });

  const quote = { schema: { params, body: Destination } };
  api.post(`${base}/stop-change/quote`, quote, async ({ account, params: { id }, body }) =>
    quoteStopChange(world, ownRide(world, account, id), body),
  );

  const decision = { schema: { params, body: Decision } };
  api.post(`${base}/stop-change`, decision, async ({ account, params: { id }, body }) =>
    decideStopChange(world, ownRide(world, account, id), body),
  );
}
