import { startJourney } from '@/backend/journeys/journeys';
import type { Service } from '@/backend/service';
import { DIRECTIONS } from '@/backend/town/trayectos';
import { startUnit } from '@/backend/units/units';
import { pointAlong } from '@/domain/geometry';

const [out] = DIRECTIONS;
if (!out) throw new Error('The town has no trayecto');

/** The route on which the unit of these tests drives. */
export const ROUTE = out.trayecto;
export const ZONE_ID = out.zoneId;

/** So many metres from the route's beginning. */
export const alongRoute = (meters: number) => ({ ...pointAlong(out.line, meters), speed: 5 });

/** A vehicle on its way, for passengers to see. */
export function workingUnit({ world }: Service) {
  const unit = world.units.get('unidad-mixta');
  if (!unit) throw new Error('The seeds lost a unit');
  startUnit(world, unit, ROUTE.id, alongRoute(500));
  startJourney(world, unit, { zoneId: out!.zoneId });
  return unit;
}
