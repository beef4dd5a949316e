import type { Point } from '@/domain/geometry';

import { refuseFlood } from '../floods';
import { newId } from '../ids';
import type { World } from '../world';
import { hourOf } from './unit';
import type { Incident, Unit } from './unit';

type Span = [from: number, to: number];

/** The incidents in a time span of at most an hour, of all units or only of the given one. */
export function incidentsBetween(world: World, [from, to]: Span, unit?: Unit): Incident[] {
  const hours = new Set([hourOf(from), hourOf(to)]);
  return [...hours]
    .flatMap((hour) =>
      unit ? world.incidentsOfUnit(`${unit.id} ${hour}`) : world.incidentsInHour(hour),
    )
    .filter(({ at }) => at >= from && at <= to);
}

interface Report extends Partial<Point> {
  type: Incident['type'];
  severity: Incident['severity'];
  note?: string;
}

/** If a driver sends the same words again within this time, it is the same report. */
const REPEATED_MS = 120_000;

/**
 * A report that waited on the phone keeps its id and time, and counts only once. This is also true
 * if the service had already received it, and only the answer was lost.
 */
export function reportIncident(
  world: World,
  unit: Unit,
  { type, severity, note = '', lat, lng }: Report,
  { id = newId('incidencia'), at = world.clock.now() }: { id?: string; at?: number } = {},
): void {
  const isKnown = (other: Incident) => other.type === type && other.note === note;
  const around = incidentsBetween(world, [at - REPEATED_MS, at + REPEATED_MS], unit);
  if (world.incidents.get(id) || around.some(isKnown)) return;
  refuseFlood(world, unit.driverId, 'incident');
  const point = lat !== undefined && lng !== undefined ? { lat, lng } : null;
  // A driver who isn't at work doesn't see what happens on the line, so their report only concerns
  // the unit.
  const routeId = unit.workday && at >= unit.workday.startedAt ? unit.routeId : null;
  world.incidents.add({ id, unitId: unit.id, routeId, type, severity, note, point, at });
}
