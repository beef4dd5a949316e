import { Type } from '@sinclair/typebox';

import type { CorridorAccess, ServiceAlert, UnitArrival } from '@/domain/corridors';
import { encodePolyline } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';

import { iso } from '../clock';
import { Id, Latitude, Longitude } from '../http/schemas';
import { writtenAnswer } from '../http/server';
import type { Api } from '../http/server';
import { notFound } from '../refusal';
import { placeOnLine } from '../town/onLine';
import { publishedRoute } from '../town/publishedRoute';
import { walkingWay } from '../town/roads';
import { directionsOf, findTrayecto, TRAYECTOS } from '../town/trayectos';
import type { TownDirection, Trayecto } from '../town/trayectos';
import type { World } from '../world';
import { routeAlerts } from './routeAlerts';
import { metersAhead, secondsTo, unitsInSight } from './sight';
import type { Sighting } from './sight';
import { townView } from './townView';
import { trackedUnit, wholeMinutes } from './trackedUnit';
import { writtenFleet } from './writtenFleet';

const NEARBY_METERS = 2000;
const COMPATIBLE_METERS = 2500;
const OUTSIDE_METERS = 25;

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
  const tracked = (sightings: Sighting[], point?: Point) =>
    sightings.map((sighting) => trackedUnit(world, sighting, point));

  const fleet = writtenFleet(world);

  const search = { schema: { querystring: Somewhere } };
  api.get('/client/routes/search', search, async ({ query }) =>
    nearestFirst(pointOf(query)).map((trayecto) => published(trayecto)),
  );

  const byId = { schema: { params: Type.Object({ id: Id }) } };
  api.get('/client/routes/:id', byId, async ({ params }) => {
    const trayecto = trayectoOf(params.id);
    return {
      ...published(trayecto),
      units: tracked(unitsInSight(world, trayecto.id)),
      alerts: routeAlerts(world, trayecto.id),
    };
  });

  api.get('/client/tracking', search, async ({ query }) => ({
    units: tracked(unitsInSight(world), pointOf(query)),
    alerts: TRAYECTOS.flatMap(({ id }): ServiceAlert[] => routeAlerts(world, id)),
    updatedAt: world.clock.iso(),
  }));

  const ofRoute = { schema: { params: Type.Object({ routeId: Id }), querystring: Somewhere } };
  api.get('/client/tracking/:routeId', ofRoute, async ({ params, query }) => {
    const trayecto = trayectoOf(params.routeId);
    return {
      route: published(trayecto),
      units: tracked(unitsInSight(world, trayecto.id), pointOf(query)),
      alerts: routeAlerts(world, trayecto.id),
      updatedAt: world.clock.iso(),
    };
  });

  api.get('/client/kelto/flows', { schema: { querystring: Here } }, async ({ query }, reply) => {
    const routes = nearestFirst(query);
    const [nearest] = routes;
    const isCompatible = nearest && metersTo(nearest, query) <= COMPATIBLE_METERS;
    const sightings = townView(world);
    const around = {
      flows: routes.map((trayecto) => ({
        id: `flujo-${trayecto.code.toLowerCase()}`,
        isNearby: metersTo(trayecto, query) <= NEARBY_METERS,
        route: publishedRoute(
          world.life,
          trayecto,
          sightings.filter(({ unit }) => unit.routeId === trayecto.id).length,
        ),
        // The complete list of units is the one that is read.
        units: [],
      })),
      ...(isCompatible && {
        compatibleRoute: { id: nearest.id, color: nearest.color, polyline: nearest.polyline },
      }),
    };
    return writtenAnswer(reply, fleet(sightings, around));
  });

  api.get('/client/kelto/approach', { schema: { querystring: Approach } }, async ({ query }) => {
    const trayecto = query.routeId ? trayectoOf(query.routeId) : nearestFirst(query)[0];
    const directions = directionsOf(trayecto?.id);
    const direction =
      directions.find(({ zoneId }) => zoneId === query.targetZoneId) ?? directions[0];
    if (!trayecto || !direction) throw notFound('No encontramos ese trayecto.');
    const sightings = unitsInSight(world, trayecto.id);
    const units = sightings.map((sighting) => unitArrival(world, sighting, direction, query));
    const [next] = units
      .filter(({ canReceive, seatsAvailable }) => canReceive && seatsAvailable > 0)
      .toSorted((a, b) => a.roadDistanceMeters - b.roadDistanceMeters);
    return {
      route: published(trayecto, sightings),
      accessDirectionId: direction.id,
      units,
      nextUnitId: next?.id ?? null,
      corridorAccess: corridorAccess(direction, query),
    };
  });
}

const pointOf = ({ lat, lng }: Partial<Point>): Point | undefined =>
  lat !== undefined && lng !== undefined ? { lat, lng } : undefined;

/** Screens know a route by its id, links and people by its code. */
function trayectoOf(idOrCode: string): Trayecto {
  const code = idOrCode.toUpperCase();
  const trayecto = findTrayecto(idOrCode) ?? TRAYECTOS.find((each) => each.code === code);
  if (trayecto) return trayecto;
  throw notFound('No encontramos esa ruta.');
}

const metersTo = ({ line }: Trayecto, point: Point) => placeOnLine(line, point).offMeters;

const nearestFirst = (point: Point | undefined): Trayecto[] =>
  point ? TRAYECTOS.toSorted((a, b) => metersTo(a, point) - metersTo(b, point)) : [...TRAYECTOS];

function unitArrival(
  world: World,
  sighting: Sighting,
  direction: TownDirection,
  point: Point,
): UnitArrival {
  const { unit, seatsAvailable, seenAt, hasAir } = sighting;
  const isThatWay = sighting.direction.id === direction.id;
  const seconds = isThatWay ? secondsTo(world, sighting, point) : null;
  const isNear = placeOnLine(direction.line, point).offMeters <= COMPATIBLE_METERS;
  return {
    id: unit.id,
    code: unit.code,
    driverName: world.accounts.get(unit.driverId)?.name ?? '',
    toward: sighting.direction.toward,
    comfort: hasAir ? 'AIR' : 'NO_AIR',
    seatsAvailable,
    canReceive: seconds !== null && isNear,
    etaMinutes: seconds === null ? null : wholeMinutes(seconds),
    roadDistanceMeters: Math.round(Math.abs(metersAhead(sighting, point))),
    lastSeenAt: iso(seenAt),
  };
}

/** How a passenger walks to the line. */
export function corridorAccess({ line }: TownDirection, from: Point): CorridorAccess {
  const { point, offMeters } = placeOnLine(line, from);
  const way = walkingWay(from, point);
  return {
    outsideCorridor: offMeters > OUTSIDE_METERS,
    point,
    walkingPolyline: encodePolyline(way.stretches.flatMap((stretch) => stretch.line)),
    walkingDistanceMeters: Math.round(way.meters),
    straightDistanceMeters: Math.round(offMeters),
    walkingMinutes: wholeMinutes(way.seconds),
  };
}
