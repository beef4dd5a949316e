import type { Coordinates } from '@/domain/coordinates';
import type { PublishedDirection, PublishedRoute } from '@/domain/corridors';
import { routeColor } from '@/passenger/kit/routeColors';
import type { DemoAnswers } from '@/passenger/maps/answers';
import { decodeRoutePolyline } from '@/passenger/maps/routePolylines';

import type { RouteChoices, shownRoute } from './shownRoute';

/** A line on the home's map. */
export interface RouteLine {
  id: string;
  color: string;
  points: Coordinates[];
}

type Shown = ReturnType<typeof shownRoute>;

export function routeLines(shown: Shown, choices: RouteChoices, demo?: DemoAnswers): RouteLine[] {
  return [routeLine(shown, choices), demo && demoLine(shown, demo)]
    .filter((line) => line !== undefined)
    .filter(({ points }) => points.length > 1);
}

/**
 * The line of the shown direction. If the trayecto lists no directions, this is its own line,
 * unless a direction was chosen there.
 */
function routeLine(shown: Shown, choices: RouteChoices): RouteLine | undefined {
  const { isDemoRoute, realRoute, realDirection } = shown;
  if (isDemoRoute || !realRoute) return undefined;
  if (choices.direction?.routeId === realRoute.id && !realDirection) return undefined;
  return {
    id: `${realRoute.id}:${realDirection?.id ?? 'legacy-ida'}`,
    color: routeColor(realRoute.color),
    points: decodeRoutePolyline((realDirection ?? realRoute).polyline),
  };
}

/** The line of a trial run's vehicles, unless the shown trayecto is already theirs. */
function demoLine(shown: Shown, { session: { route } }: DemoAnswers): RouteLine | undefined {
  if (!shown.isDemoRoute && route.id === shown.realRoute?.id) return undefined;
  return {
    id: `demo:${shown.demoDirection?.id}`,
    color: routeColor(route.color),
    points: publishedMapLine(route, shown.demoDirection),
  };
}

/** Reads the outbound line from the trayecto itself, and the return line from its direction. */
export function publishedMapLine(
  route: PublishedRoute,
  direction?: PublishedDirection,
): Coordinates[] {
  if (!direction) return [];
  return decodeRoutePolyline((direction.direction === 'IDA' ? route : direction).polyline);
}
