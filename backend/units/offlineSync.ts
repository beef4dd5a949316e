import { Type } from '@sinclair/typebox';
import type { Static, TSchema } from '@sinclair/typebox';
import { Value } from '@sinclair/typebox/value';

import type { Account } from '../accounts/account';
import type { World } from '../world';
import type { Unit, Workday } from './unit';
import { IncidentReport, Position } from './unitInput';
import { pauseUnit, recordFix, reportIncident, resumeUnit } from './units';

// Lenient on purpose: an item that is refused comes again with every later sync, for ever.
const OfflineItem = Type.Object({
  id: Type.String(),
  kind: Type.Optional(Type.Unknown()),
  unitId: Type.Optional(Type.Unknown()),
  payload: Type.Optional(Type.Unknown()),
  createdAt: Type.Optional(Type.Unknown()),
});
type OfflineItem = Static<typeof OfflineItem>;

export const OfflineItems = Type.Array(OfflineItem);

/**
 * Catches up with what a driver did without coverage. Every item counts as settled: applied now,
 * applied before, overtaken by a later change, or impossible for good.
 */
export function applyOffline(world: World, driver: Account, items: OfflineItem[]) {
  for (const item of items) {
    const unit = world.units.get(String(item.unitId));
    if (unit && unit.driverId === driver.id) apply(world, unit, item);
  }
  return {
    results: items.map(({ id }) => ({ id, ok: true })),
    processed: items.length,
    failed: 0,
  };
}

function apply(world: World, unit: Unit, { id, kind, payload, createdAt }: OfflineItem): void {
  const { workday } = unit;
  const at = Math.min(Date.parse(String(createdAt)) || 0, world.clock.now());
  if (kind === 'INCIDENT' && isSuch(IncidentReport, payload)) {
    reportIncident(world, unit, payload, { id, at });
  }
  if (!workday) return;
  if (kind === 'LOCATION' && isSuch(Position, payload)) recordFix(world, unit, payload);
  if (kind === 'PAUSE' && isNews(workday, at)) pauseUnit(world, unit, at);
  if (kind === 'RESUME' && isNews(workday, at)) resumeUnit(world, unit, at);
}

const isNews = ({ changedAt }: Workday, at: number) => at > changedAt;

const isSuch = <T extends TSchema>(schema: T, value: unknown): value is Static<T> =>
  Value.Check(schema, value);
