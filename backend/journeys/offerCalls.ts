import { Type } from '@sinclair/typebox';

import type { Sessions } from '../accounts/sessions';
import { Id } from '../http/schemas';
import type { Api } from '../http/server';
import type { LegalDocuments } from '../legal/documents';
import { notFound } from '../refusal';
import { ownUnit, requireTerms } from '../units/units';
import { openOperation } from '../units/wheel';
import type { World } from '../world';
import { acceptBundle, bundleOf, rejectBundle } from './bundles';
import { acceptGuidance, guidanceRecord, releaseGuidance } from './guidance';
import { journeyRecord } from './journeyRecord';
import { journeyOf, needJourney } from './journeys';
import { bundleRecord, candidateRecord } from './offerRecords';
import { acceptRide, GONE, markShown, rejectRides, updateOffers } from './offers';
import { noteOperationScreen } from './operation';

const OneUnit = Type.Object({ unitId: Id });
const OneRequest = Type.Object({ unitId: Id, requestId: Id });
const Batch = Type.Object({ batchId: Type.Optional(Id) });

/** What Kelto proposes to a driver: rides, one by one or in groups, and the other direction. */
export function offerCalls(
  api: Api,
  { world, legal, sessions }: { world: World; legal: LegalDocuments; sessions: Sessions },
): void {
  const base = '/driver/units/:unitId';
  const journeyPath = `${base}/kelto-journey`;
  const plain = { schema: { params: OneUnit } };

  api.get(`${journeyPath}/candidates`, plain, async ({ account, sessionId, params }) => {
    const unit = ownUnit(world, account, params.unitId);
    const openedAt = noteOperationScreen(world, sessionId);
    openOperation({ world, sessions }, unit, { sessionId, openedAt });
    const journey = journeyOf(world, unit);
    if (!journey) return [];
    const offers = updateOffers(world, unit);
    markShown(world, unit, sessionId, offers);
    return offers.map((ride) => candidateRecord(world, unit, journey, ride));
  });

  const byRequest = { schema: { params: OneRequest } };
  api.post(
    `${base}/kelto-candidates/:requestId/accept`,
    byRequest,
    async ({ account, params, origin }) => {
      const unit = ownUnit(world, account, params.unitId);
      requireTerms(legal, account, unit);
      const ride = world.rides.get(params.requestId);
      if (!ride) throw notFound(GONE);
      return journeyRecord(world, unit, acceptRide(world, unit, ride), origin);
    },
  );

  api.post(`${base}/kelto-candidates/:requestId/reject`, byRequest, async ({ account, params }) => {
    rejectRides(world, ownUnit(world, account, params.unitId), [params.requestId]);
    return {};
  });

  api.get(`${journeyPath}/bundle`, plain, async ({ account, sessionId, params }) => {
    const unit = ownUnit(world, account, params.unitId);
    // Only the members of the group count as shown, because the driver's home shows no others.
    markShown(world, unit, sessionId, bundleOf(world, unit)?.rides ?? []);
    return bundleRecord(world, unit);
  });

  const batch = { schema: { params: OneUnit, body: Batch } };
  api.post(`${journeyPath}/bundle/accept`, batch, async ({ account, params, body, origin }) => {
    const unit = ownUnit(world, account, params.unitId);
    requireTerms(legal, account, unit);
    const journey = needJourney(world, unit);
    const outcome = acceptBundle(world, unit, body.batchId);
    return { ...outcome, journey: journeyRecord(world, unit, journey, origin) };
  });

  const release = {
    schema: {
      params: OneUnit,
      body: Type.Object({ ...Batch.properties, reject: Type.Optional(Type.Boolean()) }),
    },
  };
  api.post(`${journeyPath}/bundle/release`, release, async ({ account, params, body }) => {
    const unit = ownUnit(world, account, params.unitId);
    if (body.reject) rejectBundle(world, unit, body.batchId);
    return {};
  });

  api.get(`${base}/kelto-guidance`, plain, async ({ account, params }) =>
    guidanceRecord(world, ownUnit(world, account, params.unitId)),
  );
  api.post(`${base}/kelto-guidance/accept`, batch, async ({ account, params, body }) => {
    acceptGuidance(world, ownUnit(world, account, params.unitId), body.batchId);
    return {};
  });
  api.post(`${base}/kelto-guidance/release`, batch, async ({ account, params }) => {
    releaseGuidance(world, ownUnit(world, account, params.unitId));
    return {};
  });
}
