import { Type } from '@sinclair/typebox';

import type { Point } from '@/domain/geometry';

import { Id, Latitude, Longitude } from '../http/schemas';
import { writtenAnswer } from '../http/server';
import type { Api } from '../http/server';
import { notFound } from '../refusal';
import { directionOfRide } from '../rides/ride';
import { samePlace } from '../town/onLine';
import { publishedRoute } from '../town/publishedRoute';
import { directionsOf, findTrayecto, TRAYECTOS } from '../town/trayectos';
import type { Trayecto } from '../town/trayectos';
import type { World } from '../world';
import { COMPATIBLE_METERS, corridorAccess, walkTo, writeApproach } from './approach';
import { metersTo, nearestFirst, noteShown, routesForHome } from './nearRoutes';
import { routeAlerts } from './routeAlerts';
import { unitsInSight, withoutOwn } from './sight';
import type { Sighting } from './sight';
import { townView } from './townView';
import { trackedUnit } from './trackedUnit';
import { writtenFleet } from './writtenFleet';

const NEARBY_METERS = 2000;

const Somewhere = Type.Object({ lat: Type.Optional(Latitude), lng: Type.Optional(Longitude) });
const Here = Type.Object({ lat: Latitude, lng: Longitude });
const Approach = Type.Object({
  ...Here.properties,
  routeId: Type.Optional(Id),
  targetZoneId: Type.Optional(Id),
});

/** Routes and vehicles as passengers see them. */
export function trackingCalls(api: Api, world: World): void {
  const published = (trayecto: Trayecto, sightings = unitsInSight(world, trayecto.id)) =>
    publishedRoute(world.life, trayecto, sightings.length);
  const tracked = (sightings: readonly Sighting[], point?: Point) =>
    sightings.map((sighting) => trackedUnit(world, sighting, point));

  const fleet = writtenFleet(world);

  const search = { schema: { querystring: Somewhere } };
  api.get('/client/routes/search', search, async ({ query }) =>
    nearestFirst(pointOf(query)).map((trayecto) => published(trayecto)),
  );

  const byId = { schema: { params: Type.Object({ id: Id }) } };
  api.get('/client/routes/:id', byId, async ({ account, params }) => {
    const trayecto = trayectoOf(params.id);
    return {
      ...published(trayecto),
      units: tracked(withoutOwn(unitsInSight(world, trayecto.id), account)),
      alerts: routeAlerts(world, trayecto),
    };
  });

  api.get('/client/tracking', search, async ({ account, query }) => ({
    units: tracked(withoutOwn(unitsInSight(world), account), pointOf(query)),
    alerts: TRAYECTOS.flatMap((trayecto) => routeAlerts(world, trayecto)),
    updatedAt: world.clock.iso(),
  }));

  const ofRoute = { schema: { params: Type.Object({ routeId: Id }), querystring: Somewhere } };
  api.get('/client/tracking/:routeId', ofRoute, async ({ account, params, query }) => {
    const trayecto = trayectoOf(params.routeId);
    return {
      route: published(trayecto),
      units: tracked(withoutOwn(unitsInSight(world, trayecto.id), account), pointOf(query)),
      alerts: routeAlerts(world, trayecto),
      updatedAt: world.clock.iso(),
    };
  });

  api.get(
    '/client/kelto/flows',
    { schema: { querystring: Here } },
    async ({ account, sessionId, query }, reply) => {
      const here = samePlace(query);
      const sightings = withoutOwn(townView(world), account);
      const routes = routesForHome(world, { account, sessionId }, here, sightings);
      const isNearby = (trayecto: Trayecto) => metersTo(trayecto, here) <= NEARBY_METERS;
      const [nearest] = routes;
      const isCompatible = nearest && metersTo(nearest, here) <= COMPATIBLE_METERS;
      const words = [isCompatible, ...routes.map((each) => `${each.code} ${isNearby(each)}`)];
      const around = () => ({
        flows: routes.map((trayecto) => ({
          id: `flujo-${trayecto.code.toLowerCase()}`,
          isNearby: isNearby(trayecto),
          route: publishedRoute(
            world.life,
            trayecto,
            sightings.filter(({ unit }) => unit.routeId === trayecto.id).length,
          ),
          // This is empty, because the app uses the complete list of units.
          units: [],
        })),
        ...(isCompatible && {
          compatibleRoute: { id: nearest.id, color: nearest.color, polyline: nearest.polyline },
        }),
      });
      return writtenAnswer(reply, fleet(sightings, words.join(), around));
    },
  );

  const approach = { schema: { querystring: Approach } };
  api.get('/client/kelto/approach', approach, async ({ account, sessionId, query }, reply) => {
    const here = samePlace(query);
    const inTown = withoutOwn(townView(world), account);
    const trayecto = query.routeId
      ? trayectoOf(query.routeId)
      : routesForHome(world, { account, sessionId }, here, inTown)[0];
    const directions = directionsOf(trayecto?.id);
    const direction =
      directions.find(({ zoneId }) => zoneId === query.targetZoneId) ?? directions[0];
    if (!trayecto || !direction) throw notFound('No encontramos ese trayecto.');
    noteShown(world, { account, sessionId }, { trayecto, isChosen: query.routeId !== undefined });
    const sightings = inTown.filter(({ unit }) => unit.routeId === trayecto.id);
    // A passenger who waits for their vehicle gets on at the ride's meeting point, even if the line
    // is nearer elsewhere.
    const ride = world
      .liveRidesOfPassenger(account.id)
      .find((each) => each.status !== 'PICKED_UP' && directionOfRide(each) === direction);
    const from = ride?.meetingPoint ?? here;
    const access = ride ? walkTo(from, here) : corridorAccess(direction, here);
    const ownUnitId = ride?.isMissed ? null : ride?.unitId;
    const shown = { direction, sightings, from, access, ownUnitId };
    return writtenAnswer(reply, writeApproach(world, shown));
  });
}

const pointOf = ({ lat, lng }: Partial<Point>): Point | undefined =>
  lat !== undefined && lng !== undefined ? { lat, lng } : undefined;

/** Finds a route by its id, as screens use it, or by its code, as links and people do. */
function trayectoOf(idOrCode: string): Trayecto {
  const code = idOrCode.toUpperCase();
  const trayecto = findTrayecto(idOrCode) ?? TRAYECTOS.find((each) => each.code === code);
  if (trayecto) return trayecto;
  throw notFound('No encontramos esa ruta.');
}
