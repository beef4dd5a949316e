import { startJourney } from '@/backend/journeys/journeys';
import type { Service } from '@/backend/service';
import { DIRECTIONS } from '@/backend/town/trayectos';
import { startUnit } from '@/backend/units/units';
import { pointAlong } from '@/domain/geometry';

const [out] = DIRECTIONS;
if (!out) throw new Error('The town has no trayecto');

/** The trayecto on which the unit of these tests drives. */
export const ROUTE = out.trayecto;
export const ZONE_ID = out.zoneId;

/** The point that lies so many metres from the start of the trayecto. */
export const alongRoute = (meters: number) => ({ ...pointAlong(out.line, meters), speed: 5 });

/** Puts a vehicle on its way, so that passengers can see it. */
export function workingUnit({ world }: Service) {
  const unit = world.units.get('unidad-mixta');
  if (!unit) throw new Error('The seeds lost a unit');
  startUnit(world, unit, ROUTE.id, alongRoute(500));
  startJourney(world, unit, { zoneId: out!.zoneId });
  return unit;
}
