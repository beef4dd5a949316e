import { identifiedRows } from '@/core/tools/rows';
import type { Coordinates } from '@/domain/coordinates';
import type { PublishedDirection, PublishedRoute, UnitArrival } from '@/domain/corridors';
import type { Direction } from '@/domain/values';
import type { HomeAnswers, NearbyFlow } from '@/passenger/maps/answers';
import { validCoordinate } from '@/passenger/maps/mapRegions';
import { decodeRoutePolyline } from '@/passenger/maps/routePolylines';
import { publishedDirections } from '@/passenger/trayectos/timeline/directions';

export interface RouteChoices {
  direction?: { routeId: string; targetZoneId: string };
  /** Only counts during its own trial run. */
  demoDirection?: { runId: string; direction: Direction };
}

const LONGEST_WALK_TEXT = 100_000;

/**
 * The trayecto and direction that the home shows, and what the answers say about exactly that
 * direction.
 */
export function shownRoute(answers: HomeAnswers, choices: RouteChoices, isLocated: boolean) {
  const { demo } = answers;
  const isOnlyDemo = demo !== undefined && demo.session.scope !== 'PUBLIC';
  const flows = isOnlyDemo ? [] : nearbyFlows(answers);
  const approach = (isLocated && answers.approach) || undefined;

  const realRoute = approach?.route ?? flows[0]?.route;
  const realDirection = directionOf(realRoute, choices);
  const approachDirection = directionOf(approach?.route, choices);
  const demoDirection = demo && demoDirectionOf(demo.session, choices);
  const isDemoRoute = demo !== undefined && (isOnlyDemo || !realRoute);
  const route = isDemoRoute ? demo.session.route : realRoute;
  const direction = isDemoRoute ? demoDirection : realDirection;

  const isAnswered =
    approach !== undefined &&
    !answers.isApproachFormer &&
    (!choices.direction ||
      (choices.direction.routeId === approach.route?.id &&
        choices.direction.targetZoneId === approachDirection?.targetZoneId)) &&
    (!approachDirection || approach.accessDirectionId === approachDirection.id);

  const demoAccess =
    isLocated &&
    demo?.access?.runId === demo?.session.runId &&
    demo?.access?.direction === demoDirection?.direction
      ? demo?.access?.corridorAccess
      : undefined;
  const access = isDemoRoute ? demoAccess : isAnswered ? approach.corridorAccess : undefined;
  const directions = publishedDirections(route);

  return {
    flows,
    route,
    direction,
    isDemoRoute,
    isOnlyDemo,
    realRoute,
    realDirection,
    demoDirection,
    approachRoute: approach?.route,
    approachDirection,
    /** The zone to which a vehicle must go to suit this passenger. */
    targetZoneId: (isDemoRoute ? demoDirection : approachDirection)?.targetZoneId,
    /** The directions between which the passenger can switch. */
    directions: demo ? directions : directions.filter(({ targetZoneId }) => targetZoneId),
    /** Whether there is an answer about arrivals in the asked direction. */
    isAnswered,
    approachArrivals: isAnswered && !isOnlyDemo ? identifiedRows<UnitArrival>(approach.units) : [],
    nextUnitId: approach?.nextUnitId,
    /** Whether the passenger is at the last stop of this direction. */
    endsHere: isAnswered && !isDemoRoute && approach.endsHere === true,
    access,
    accessPoint: validCoordinate({ latitude: access?.point?.lat, longitude: access?.point?.lng }),
    isOutsideCorridor: access?.outsideCorridor === true,
    walkingLine: access?.outsideCorridor ? walkingLine(access.walkingPolyline) : [],
  };
}

const nearbyFlows = ({ flows }: HomeAnswers) =>
  identifiedRows<NearbyFlow>(flows?.flows).filter(({ isNearby }) => isNearby !== false);

function directionOf(
  route: PublishedRoute | undefined,
  { direction: chosen }: RouteChoices,
): PublishedDirection | undefined {
  const directions = publishedDirections(route);
  const wanted =
    chosen?.routeId === route?.id
      ? directions.find(({ targetZoneId }) => targetZoneId === chosen?.targetZoneId)
      : undefined;
  return wanted ?? inSense(directions, 'IDA') ?? directions[0];
}

export function demoDirectionOf(
  { runId, route }: { runId: string; route: PublishedRoute },
  { demoDirection: chosen }: RouteChoices,
): PublishedDirection | undefined {
  const directions = publishedDirections(route);
  const wanted = chosen?.runId === runId ? inSense(directions, chosen.direction) : undefined;
  return wanted ?? inSense(directions, 'IDA') ?? directions[0];
}

const inSense = (directions: PublishedDirection[], sense: Direction) =>
  directions.find(({ direction }) => direction === sense);

function walkingLine(polyline: unknown): Coordinates[] {
  if (typeof polyline !== 'string' || polyline.length > LONGEST_WALK_TEXT) return [];
  const line = decodeRoutePolyline(polyline);
  return line.length > 1 ? line : [];
}
