import { Type } from '@sinclair/typebox';

import { dialled } from '@/domain/phones';

import { iso } from '../clock';
import { Id, Latitude, Longitude, Text, OneOf } from '../http/schemas';
import type { Api } from '../http/server';
import type { World } from '../world';
import { callForHelp } from './callForHelp';
import { ownRide } from './ownRides';
import { rideRecord } from './rideRecord';
import { answerReview } from './routeReview';
import { decideStopChange, quoteStopChange } from './stopChange';
import { askForStop, rateDriver, reportDropoff, stateTrip, withdrawStop } from './tripWishes';

const Somewhere = Type.Object({ lat: Latitude, lng: Longitude });

const Rating = Type.Object({
  rating: Type.Integer({ minimum: 1, maximum: 5 }),
  comment: Type.Optional(Type.String({ maxLength: 300 })),
});
const StopWish = Type.Object({
  action: OneOf('REQUEST', 'CANCEL'),
  mode: OneOf('NEXT', 'POINT'),
  noticeId: Id,
  point: Type.Optional(Somewhere),
});
const Statement = Type.Object({
  kind: OneOf('PAYMENT', 'ARRIVAL'),
  answer: Type.Boolean(),
  expectedTotalCents: Type.Union([Type.Integer(), Type.Null()]),
});
const Destination = Type.Object({ ...Somewhere.properties, label: Text(1, 300) });
const RouteReport = Type.Object({
  incidentId: Id,
  answer: OneOf('REQUESTED_DETOUR', 'NO_REQUEST', 'EXTRA_PAYMENT_REQUESTED', 'UNSURE'),
});
const Decision = Type.Object({ proposalId: Id, decision: OneOf('REQUEST', 'CANCEL') });

/** What a passenger does during a ride and after it. */
export function tripCalls(api: Api, world: World): void {
  const params = Type.Object({ id: Id });
  const base = '/client/ride-requests/:id';

  const rating = { schema: { params, body: Rating } };
  api.post(`${base}/rate`, rating, async ({ account, params: { id }, body, origin }) => {
    const { town, ride } = ownRide(world, account.id, id);
    rateDriver(town, ride, body.rating, body.comment ?? '');
    return rideRecord(town, ride, origin);
  });

  api.post(
    `${base}/confirm-dropoff`,
    { schema: { params } },
    async ({ account, params: { id } }) => {
      const { town, ride } = ownRide(world, account.id, id);
      const reportedAt = reportDropoff(town, ride);
      return { status: 'AWAITING_DRIVER', reportedAt: iso(reportedAt) };
    },
  );

  const stop = { schema: { params, body: StopWish } };
  api.post(`${base}/stop-request`, stop, async ({ account, params: { id }, body }) => {
    const { town, ride } = ownRide(world, account.id, id);
    return body.action === 'CANCEL'
      ? withdrawStop(town, ride, body.noticeId)
      : askForStop(town, ride, body);
  });

  const statement = { schema: { params, body: Statement } };
  api.post(`${base}/trip-confirmation`, statement, async ({ account, params: { id }, body }) => {
    const { town, ride } = ownRide(world, account.id, id);
    stateTrip(town, ride, body);
    return ride.confirmation;
  });

  const report = {
    schema: { params, body: Type.Object({ note: Type.String({ maxLength: 500 }) }) },
  };
  api.post(`${base}/emergency`, report, async ({ account, params: { id }, body }) => {
    // A call for help is real even in a trial run, so the ticket is opened in the real town.
    const ticket = callForHelp(world, ownRide(world, account.id, id).ride, body.note);
    const emergencyPhone = dialled(account.emergencyPhone);
    return { supportTicketId: ticket.id, ...(emergencyPhone && { emergencyPhone }) };
  });

  api.get(`${base}/route-review`, { schema: { params } }, async ({ account, params: { id } }) => {
    const { routeReview } = ownRide(world, account.id, id).ride;
    if (!routeReview || routeReview.answer) return { review: null };
    return { review: { id: routeReview.id, detectedAt: routeReview.detectedAt } };
  });

  const answer = { schema: { params, body: RouteReport } };
  api.post(`${base}/route-review`, answer, async ({ account, params: { id }, body }) => {
    const { town, ride } = ownRide(world, account.id, id);
    answerReview(town, ride, body.incidentId, body.answer);
    return { received: true };
  });

  const quote = { schema: { params, body: Destination } };
  api.post(`${base}/stop-change/quote`, quote, async ({ account, params: { id }, body }) => {
    const { town, ride } = ownRide(world, account.id, id);
    return quoteStopChange(town, ride, body);
  });

  const decision = { schema: { params, body: Decision } };
  api.post(`${base}/stop-change`, decision, async ({ account, params: { id }, body }) => {
    const { town, ride } = ownRide(world, account.id, id);
    return decideStopChange(town, ride, body);
  });
}
