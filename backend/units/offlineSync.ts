import { Type } from '@sinclair/typebox';
import type { Static, TSchema } from '@sinclair/typebox';
import { Value } from '@sinclair/typebox/value';

import { unlessRefused } from '../refusal';
import type { World } from '../world';
import { reportIncident } from './incidents';
import type { Unit, Workday } from './unit';
import { IncidentReport, Position } from './unitInput';
import { pauseUnit, recordFix, resumeUnit } from './units';

// This is lenient on purpose: the app would send a refused item again with every sync, for ever.
const OfflineItem = Type.Object({
  id: Type.String(),
  kind: Type.Optional(Type.Unknown()),
  unitId: Type.Optional(Type.Unknown()),
  payload: Type.Optional(Type.Unknown()),
  createdAt: Type.Optional(Type.Unknown()),
});
type OfflineItem = Static<typeof OfflineItem>;

// As many as the phone's queue holds.
export const OfflineItems = Type.Array(OfflineItem, { maxItems: 200 });

const GOOD_ID = /^[!-~]{1,100}$/;

/**
 * Applies what a driver did without a connection. Every item is reported as done, whether it was
 * applied now or before, was overtaken by a later change, or can never be applied.
 */
export function applyOffline(
  world: World,
  { driverId, sessionId }: { driverId: string; sessionId: string },
  items: OfflineItem[],
) {
  const inOrder = items
    .map((item) => ({ ...item, at: Math.min(timeOf(item.createdAt), world.clock.now()) }))
    .sort((a, b) => a.at - b.at);
  for (const item of inOrder) {
    const unit = world.units.get(typeof item.unitId === 'string' ? item.unitId : null);
    if (unit?.driverId === driverId) apply(world, unit, { ...item, sessionId });
  }
  return {
    results: items.map(({ id }) => ({ id, ok: true })),
    processed: items.length,
    failed: 0,
  };
}

const timeOf = (value: unknown) => (typeof value === 'string' && Date.parse(value)) || 0;

function apply(
  world: World,
  unit: Unit,
  { id, kind, payload, at, sessionId }: OfflineItem & { at: number; sessionId: string },
): void {
  const { workday } = unit;
  // The item's id becomes that of a record, so it must look like one that our app creates.
  if (kind === 'INCIDENT' && GOOD_ID.test(id) && isSuch(IncidentReport, payload)) {
    unlessRefused(() => reportIncident(world, unit, payload, { id, at }));
  }
  if (!workday) return;
  if (kind === 'LOCATION' && isSuch(Position, payload)) {
    recordFix(world, unit, { ...payload, sessionId });
  }
  if (!isNews(workday, at) || isLeftBehind(world, unit, { sessionId, at })) return;
  if (kind === 'PAUSE') pauseUnit(world, unit, at);
  if (kind === 'RESUME') resumeUnit(world, unit, at);
}

/**
 * Whether another phone has been in the vehicle since. This one may have been broken for hours, and
 * a break that it had kept must not stop the unit now.
 */
function isLeftBehind(
  { presence, formerPhones }: World,
  { id, workday }: Unit,
  { sessionId, at }: { sessionId: string; at: number },
): boolean {
  if (!workday?.sessionId || workday.sessionId === sessionId) return false;
  // Somebody may only have looked at the operation screen at home.
  if (formerPhones.get(id)?.sessionId === sessionId) return false;
  return (presence.heardAt(workday.sessionId) ?? 0) > at;
}

const isNews = ({ changedAt }: Workday, at: number) => at > changedAt;

const isSuch = <T extends TSchema>(schema: T, value: unknown): value is Static<T> =>
  Value.Check(schema, value);
