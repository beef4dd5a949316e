import type { Static } from '@sinclair/typebox';
import { Type } from '@sinclair/typebox';

import type { DaySummary } from '@/domain/journeys';

import type { Sessions } from '../accounts/sessions';
import { Id } from '../http/schemas';
import type { Api } from '../http/server';
import { usd } from '../ledger/money';
import type { LegalDocuments } from '../legal/documents';
import { paidCents } from '../rides/ride';
import type { World } from '../world';
import { reportIncident } from './incidents';
import { motionStats } from './motion';
import { applyOffline, OfflineItems } from './offlineSync';
import type { Unit, Workday } from './unit';
import { IncidentReport, Position } from './unitInput';
import { unitRecord } from './unitRecord';
import {
  needWorkday,
  ownUnit,
  requireTerms,
  pauseUnit,
  recordFix,
  resumeUnit,
  startUnit,
  stopUnit,
} from './units';
import { followPhone, isAtWheel } from './wheel';
import { pastDaysOf } from './workdays';

const OneUnit = Type.Object({ unitId: Id });
const STALE_MS = 60_000;
const FULL_QUEUE_BYTES = 512 * 1024;

interface Parts {
  world: World;
  legal: LegalDocuments;
  sessions: Sessions;
}

/** The calls for a unit's workday and its positions. */
export function unitCalls(api: Api, { world, legal, sessions }: Parts): void {
  const start = { params: OneUnit, body: Type.Object({ ...Position.properties, routeId: Id }) };
  api.post(
    '/driver/units/:unitId/start',
    { schema: start },
    async ({ account, sessionId, params, body }) => {
      const unit = ownUnit(world, account, params.unitId);
      requireTerms(legal, account, unit);
      const { id } = startUnit(world, unit, body.routeId, { ...body, sessionId });
      return { session: { id }, unit: unitRecord(world, unit) };
    },
  );

  const plain = { schema: { params: OneUnit } };
  api.post('/driver/units/:unitId/pause', plain, async ({ account, params }) => {
    pauseUnit(world, ownUnit(world, account, params.unitId));
    return {};
  });

  api.post('/driver/units/:unitId/resume', plain, async ({ account, params }) => {
    const unit = ownUnit(world, account, params.unitId);
    requireTerms(legal, account, unit);
    resumeUnit(world, unit);
    return {};
  });

  api.post('/driver/units/:unitId/stop', plain, async ({ account, params }) => {
    const unit = ownUnit(world, account, params.unitId);
    stopUnit(world, unit);
    // Send the summary even if the workday was already over, since the first answer may have been
    // lost.
    const lastDay = pastDaysOf(world, unit).at(-1);
    return lastDay ? { summary: daySummary(world, unit, lastDay) } : {};
  });

  function tell(unit: Unit, told: Static<typeof Position> & { sessionId: string }): boolean {
    followPhone({ world, sessions }, unit, told);
    return recordFix(world, unit, told);
  }

  const post = { schema: { body: Type.Object({ ...Position.properties, unitId: Id }) } };
  api.post('/driver/location', post, async ({ account, sessionId, body }) => {
    tell(ownUnit(world, account, body.unitId), { ...body, sessionId });
    return {};
  });

  const position = { schema: { params: OneUnit, body: Position } };
  api.post(
    '/driver/units/:unitId/heartbeat',
    position,
    async ({ account, sessionId, params, body }) => {
      tell(ownUnit(world, account, params.unitId), { ...body, sessionId });
      return {};
    },
  );

  api.post(
    '/driver/units/:unitId/location',
    position,
    async ({ account, sessionId, params, body }) => {
      const unit = ownUnit(world, account, params.unitId);
      if (needWorkday(unit).sessionId === sessionId) {
        world.drivingBrowsers.set(unit.id, { sessionId, toldAt: world.clock.now() });
      }
      const isStale = Date.parse(body.capturedAt ?? '') < world.clock.now() - STALE_MS;
      if (isStale) return { accepted: false };
      const isKnown = tell(unit, { ...body, sessionId });
      // Accept it from a browser that isn't in the vehicle, too. Its page allows no action before
      // that, and only with an action does it take over from the other phone.
      return { accepted: isKnown || !isAtWheel(needWorkday(unit), { sessionId }) };
    },
  );

  const report = { schema: { params: OneUnit, body: IncidentReport } };
  api.post('/driver/units/:unitId/incidents', report, async ({ account, params, body }) => {
    reportIncident(world, ownUnit(world, account, params.unitId), body);
    return {};
  });

  const sync = {
    schema: { body: Type.Object({ items: OfflineItems }) },
    bodyLimit: FULL_QUEUE_BYTES,
  };
  api.post('/driver/offline-sync', sync, async ({ account, sessionId, body }) =>
    applyOffline(world, { driverId: account.id, sessionId }, body.items),
  );
}

function daySummary(world: World, unit: Unit, workday: Workday): DaySummary {
  const today = world
    .ridesOfUnit(unit.id)
    .filter(({ boardedAt }) => boardedAt && boardedAt >= workday.startedAt);
  const left = today.filter(({ status }) => status === 'COMPLETED');
  const cents = left.reduce((sum, ride) => sum + paidCents(ride), 0);
  const seats = (rides: typeof today) => rides.reduce((sum, ride) => sum + ride.partySize, 0);
  return {
    activeMinutes: Math.round(workday.activeMs / 60_000),
    keltoMotion: motionStats(workday.motion),
    passengersBoarded: seats(today),
    passengersExited: seats(left),
    grossUsd: usd(cents),
  };
}
