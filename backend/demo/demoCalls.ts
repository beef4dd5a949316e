import { Type } from '@sinclair/typebox';

import type { DemoSession } from '@/domain/rides';

import { Id, Latitude, Longitude } from '../http/schemas';
import type { Api } from '../http/server';
import { notFound } from '../refusal';
import { publishedRoute } from '../town/publishedRoute';
import { townPace } from '../town/townLife';
import { directionsOf } from '../town/trayectos';
import { corridorAccess } from '../tracking/approach';
import type { DemoRun, World } from '../world';
import { DEMO_SEATS, demoUnits, demoZoneId } from './demoFleet';
import { demoRunOf } from './demoRuns';

const Access = Type.Object({
  runId: Id,
  direction: Type.Union([Type.Literal('IDA'), Type.Literal('VUELTA')]),
  lat: Latitude,
  lng: Longitude,
});

/**
 * The calls with which the passenger's home loads a trial run. The developer starts and ends the
 * run.
 */
export function demoCalls(api: Api, world: World): void {
  api.get('/client/kelto/demo-session', async ({ account }) => {
    const run = demoRunOf(world, account.id);
    return { userId: account.id, session: run ? demoSession(world, run) : null };
  });

  const access = { schema: { querystring: Access } };
  api.get('/client/kelto/demo-access', access, async ({ account, query }) => {
    const { runId, direction: wanted } = query;
    const run = demoRunOf(world, account.id);
    const direction = directionsOf(run?.trayecto.id).find((each) => each.direction === wanted);
    if (run?.id !== runId || !direction) throw notFound('Esta demostración ya terminó.');
    return { runId, direction: wanted, corridorAccess: corridorAccess(direction, query) };
  });
}

function demoSession(world: World, run: DemoRun): DemoSession {
  const { id, scope, presentation, direction, trayecto, startedAt, expiresAt } = run;
  const fleet = demoUnits(run.town);
  const route = publishedRoute(world.life, trayecto, fleet.length);
  const [out, back] = route.directions;
  return {
    runId: id,
    scope,
    presentation,
    route: {
      ...route,
      directions: [
        { ...out, targetZoneId: demoZoneId(out) },
        { ...back, targetZoneId: demoZoneId(back) },
      ],
    },
    direction,
    startedAt,
    expiresAt,
    fleet,
    speed: townPace(world.life) * 3.6,
    seats: DEMO_SEATS,
    comfort: 'AIR',
  };
}
