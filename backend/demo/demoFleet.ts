import type { TrackedUnit } from '@/domain/corridors';
import { headingDegrees, pointAlong } from '@/domain/geometry';

import { townPace } from '../town/townLife';
import { directionsOf } from '../town/trayectos';
import type { TownDirection } from '../town/trayectos';
import type { Sighting } from '../tracking/sight';
import { trackedUnit } from '../tracking/trackedUnit';
import type { World } from '../world';
import type { DemoRun } from './demoRuns';

export const DEMO_SEATS = 4;
/** Where on the line the two vehicles of a direction begin, as shares of its length: one always comes. */
const STARTS = [0, 0.5];

/** A trial has zones of its own: no real vehicle leads to them. */
export const demoZoneId = ({ id }: Pick<TownDirection, 'id'>) => `demo:published:${id}`;

export const demoDirections = ({ trayecto, direction: served }: DemoRun): TownDirection[] =>
  directionsOf(trayecto.id).filter(({ direction }) => served === 'BOTH' || served === direction);

/** Two vehicles for each direction. At the end of the line they begin anew. */
export const demoSightings = (world: World, run: DemoRun): Sighting[] =>
  demoDirections(run).flatMap((direction) =>
    STARTS.map((start, index) => {
      const number = (direction.direction === 'IDA' ? 1 : 3) + index;
      return demoSighting(world, run, { direction, start, number });
    }),
  );

interface Place {
  direction: TownDirection;
  start: number;
  number: number;
}

function demoSighting(
  world: World,
  { trayecto, startedAt }: DemoRun,
  { direction, start, number }: Place,
): Sighting {
  const now = world.clock.now();
  const pace = townPace(world.life);
  const driven = ((now - startedAt) / 1000) * pace;
  const along = (start * trayecto.lengthMeters + driven) % trayecto.lengthMeters;
  const place = pointAlong(direction.line, along);
  const code = `DEMO-0${number}`;
  return {
    unit: {
      id: `demo-kelto-${number}`,
      code,
      type: 'CARRO_PUESTO',
      driverId: `demo-conductor-${number}`,
      routeId: trayecto.id,
      barred: null,
      workday: null,
      pastDays: [],
      make: 'Kelto',
      model: 'Demo',
      year: 2024,
      color: 'Blanco',
      plate: code,
      capacity: DEMO_SEATS,
      hasAirConditioning: true,
    },
    journeyId: `demo-jornada-${number}`,
    direction,
    fix: {
      ...place,
      heading: headingDegrees(
        pointAlong(direction.line, along - 5),
        pointAlong(direction.line, along + 5),
      ),
      speed: pace,
      accuracy: 5,
      at: now,
    },
    seenAt: now,
    signal: 'LIVE',
    hasAir: true,
    capacity: DEMO_SEATS,
    seatsAvailable: DEMO_SEATS,
    isQuick: true,
  };
}

export const demoDriverName = ({ code }: { code: string }) => `KELTO ${code.replace('-', ' ')}`;

export function demoUnit(world: World, sighting: Sighting): TrackedUnit & { demoEtaSpeed: number } {
  const unit = trackedUnit(world, sighting);
  const targetZoneId = demoZoneId(sighting.direction);
  return {
    ...unit,
    driverName: demoDriverName(unit),
    targetZoneId,
    quickPath: [{ ...unit.quickPath[0], id: targetZoneId }],
    demoEtaSpeed: sighting.fix.speed,
  };
}
