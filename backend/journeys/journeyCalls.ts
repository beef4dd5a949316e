import { Type } from '@sinclair/typebox';

import { Id } from '../http/schemas';
import { NOTHING } from '../http/server';
import type { Api } from '../http/server';
import type { LegalDocuments } from '../legal/documents';
import { notFound } from '../refusal';
import { TRAYECTOS } from '../town/trayectos';
import { ownUnit } from '../units/units';
import type { World } from '../world';
import { acceptBundle, releaseBundle } from './bundles';
import { acceptGuidance, guidanceRecord, releaseGuidance } from './guidance';
import { journeyRecord } from './journeyRecord';
import { endJourney, headFor, journeyOf, needJourney, setJourney, startJourney } from './journeys';
import { bundleRecord, candidateRecord } from './offerRecords';
import { acceptRide, GONE, rejectRides, updateOffers } from './offers';
import { operationRecord } from './operation';
import { seatsOf } from './seats';
import {
  arriveAtStop,
  completeFreeDropoff,
  completeStop,
  confirmStopPayment,
  missAtStop,
} from './stopActions';
import { answerStopChange, answerStopRequest, rideAboard } from './stopChanges';
import { workZones } from './workZones';

const OneUnit = Type.Object({ unitId: Id });
const OneRequest = Type.Object({ unitId: Id, requestId: Id });
const OneStop = Type.Object({ unitId: Id, stopId: Id });
const Batch = Type.Object({ batchId: Type.Optional(Id) });
const Cents = Type.Integer({ minimum: 0 });
const Cash = Type.Object({
  cashOutcome: Type.Optional(Type.Union([Type.Literal('RECEIVED'), Type.Literal('NOT_RECEIVED')])),
  expectedTotalCents: Type.Optional(Cents),
});

interface Parts {
  world: World;
  legal: LegalDocuments;
}

/** A unit's journey: where it goes, whom it takes, and what happens at each stop. */
export function journeyCalls(api: Api, { world, legal }: Parts): void {
  const base = '/driver/units/:unitId';
  const journeyPath = `${base}/kelto-journey`;
  const plain = { schema: { params: OneUnit } };

  api.get('/driver/work-zones', async () => workZones(world));

  api.get('/driver/trayectos', async () =>
    TRAYECTOS.map(({ id, code, name, origin, destination, color, polyline, lengthMeters }) => ({
      id,
      code,
      name,
      origin,
      destination,
      color,
      polyline,
      distanceKm: Math.round(lengthMeters / 100) / 10,
    })),
  );

  api.get(`${base}/operation`, plain, async ({ account, params }) =>
    operationRecord(world, ownUnit(world, account, params.unitId)),
  );

  api.get(journeyPath, plain, async ({ account, params, origin }) => {
    const unit = ownUnit(world, account, params.unitId);
    const journey = journeyOf(world, unit);
    return journey ? journeyRecord(world, unit, journey, origin) : NOTHING;
  });

  const start = {
    schema: {
      params: OneUnit,
      body: Type.Object({
        targetZoneId: Id,
        seatCapacity: Type.Optional(Type.Integer({ minimum: 1, maximum: 8 })),
        airConditioningEnabled: Type.Optional(Type.Boolean()),
      }),
    },
  };
  api.post(journeyPath, start, async ({ account, params, body, origin }) => {
    const unit = ownUnit(world, account, params.unitId);
    legal.require(account.accepted, 'DRIVER_TERMS');
    const journey = startJourney(world, unit, {
      zoneId: body.targetZoneId,
      seatCapacity: body.seatCapacity,
      hasAir: body.airConditioningEnabled,
    });
    return journeyRecord(world, unit, journey, origin);
  });

  api.post(`${journeyPath}/stop`, plain, async ({ account, params }) => {
    endJourney(world, ownUnit(world, account, params.unitId));
    return {};
  });

  const direction = { schema: { params: OneUnit, body: Type.Object({ targetZoneId: Id }) } };
  api.post(`${journeyPath}/direction`, direction, async ({ account, params, body, origin }) => {
    const unit = ownUnit(world, account, params.unitId);
    return journeyRecord(world, unit, headFor(world, unit, body.targetZoneId), origin);
  });

  const auto = { schema: { params: OneUnit, body: Type.Object({ enabled: Type.Boolean() }) } };
  api.patch(`${journeyPath}/auto-direction`, auto, async ({ account, params, body }) => {
    const unit = ownUnit(world, account, params.unitId);
    const { turnsByItself } = setJourney(world, unit, { turnsByItself: body.enabled });
    return { autoDirectionEnabled: turnsByItself };
  });

  const full = { schema: { params: OneUnit, body: Type.Object({ manualFull: Type.Boolean() }) } };
  api.patch(`${journeyPath}/capacity`, full, async ({ account, params, body }) => {
    const unit = ownUnit(world, account, params.unitId);
    const journey = setJourney(world, unit, body);
    updateOffers(world, unit);
    const { manualFull, seatsAvailable, rawSeatsAvailable, capacityState } = seatsOf(
      world,
      journey,
    );
    return { manualFull, seatsAvailable, rawSeatsAvailable, capacityState };
  });

  // Offers

  api.get(`${journeyPath}/candidates`, plain, async ({ account, params }) => {
    const unit = ownUnit(world, account, params.unitId);
    const journey = journeyOf(world, unit);
    if (!journey) return [];
    return updateOffers(world, unit).map((ride) => candidateRecord(world, unit, journey, ride));
  });

  const byRequest = { schema: { params: OneRequest } };
  api.post(
    `${base}/kelto-candidates/:requestId/accept`,
    byRequest,
    async ({ account, params, origin }) => {
      const unit = ownUnit(world, account, params.unitId);
      legal.require(account.accepted, 'DRIVER_TERMS');
      const ride = world.rides.get(params.requestId);
      if (!ride) throw notFound(GONE);
      return journeyRecord(world, unit, acceptRide(world, unit, ride), origin);
    },
  );

  api.post(`${base}/kelto-candidates/:requestId/reject`, byRequest, async ({ account, params }) => {
    rejectRides(world, ownUnit(world, account, params.unitId), [params.requestId]);
    return {};
  });

  api.get(`${journeyPath}/bundle`, plain, async ({ account, params }) =>
    bundleRecord(world, ownUnit(world, account, params.unitId)),
  );

  const batch = { schema: { params: OneUnit, body: Batch } };
  api.post(`${journeyPath}/bundle/accept`, batch, async ({ account, params, body, origin }) => {
    const unit = ownUnit(world, account, params.unitId);
    legal.require(account.accepted, 'DRIVER_TERMS');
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
    releaseBundle(world, ownUnit(world, account, params.unitId), body.batchId, body.reject);
    return {};
  });

  // Guidance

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

  // Stops and money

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
        action: Type.Union([Type.Literal('ACK'), Type.Literal('CONTINUES')]),
        noticeId: Id,
      }),
    },
  };
  api.post(
    `${base}/ride-requests/:requestId/stop-request`,
    notice,
    async ({ account, params, body }) => {
      const unit = ownUnit(world, account, params.unitId);
      answerStopRequest(world, rideAboard(world, unit, params.requestId), body);
      return {};
    },
  );

  const change = {
    schema: {
      params: OneRequest,
      body: Type.Object({
        proposalId: Id,
        decision: Type.Union([
          Type.Literal('ACCEPT'),
          Type.Literal('REJECT'),
          Type.Literal('COLLECT'),
        ]),
        expectedExtraCents: Type.Optional(Cents),
      }),
    },
  };
  api.post(
    `${base}/ride-requests/:requestId/stop-change`,
    change,
    async ({ account, params, body }) => {
      const unit = ownUnit(world, account, params.unitId);
      answerStopChange(world, rideAboard(world, unit, params.requestId), body);
      return {};
    },
  );
}
