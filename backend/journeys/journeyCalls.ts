import { Type } from '@sinclair/typebox';

import { Id } from '../http/schemas';
import { NOTHING } from '../http/server';
import type { Api } from '../http/server';
import type { LegalDocuments } from '../legal/documents';
import { trayectoRecord } from '../town/publishedRoute';
import { TRAYECTOS } from '../town/trayectos';
import { ownUnit, requireTerms } from '../units/units';
import type { World } from '../world';
import { journeyRecord } from './journeyRecord';
import { endJourney, headFor, journeyOf, setJourney, startJourney } from './journeys';
import { updateOffers } from './offers';
import { operationRecord } from './operation';
import { seatsOf } from './seats';
import { workZones } from './workZones';

const OneUnit = Type.Object({ unitId: Id });

interface Parts {
  world: World;
  legal: LegalDocuments;
}

/** A unit's journey: where it goes, and with how many seats. */
export function journeyCalls(api: Api, { world, legal }: Parts): void {
  const base = '/driver/units/:unitId';
  const journeyPath = `${base}/kelto-journey`;
  const plain = { schema: { params: OneUnit } };

  api.get('/driver/work-zones', async () => workZones(world));

  api.get('/driver/trayectos', async () => TRAYECTOS.map(trayectoRecord));

  api.get(`${base}/operation`, plain, async ({ account, sessionId, params }) =>
    operationRecord(world, ownUnit(world, account, params.unitId), sessionId),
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
    requireTerms(legal, account, unit);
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
}
