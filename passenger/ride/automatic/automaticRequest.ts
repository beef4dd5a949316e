import type { HomeState } from '@/passenger/home/state/homeState';

/**
 * The parameters for the automatic request's screen. Null if there is no trayecto or direction to
 * request.
 */
export function automaticRequestParams({ demo, shown }: Pick<HomeState, 'demo' | 'shown'>) {
  const { route, direction, isDemoRoute, directions: published } = shown;
  const session = isDemoRoute ? demo?.session : undefined;
  const offered = session
    ? published.filter(
        (each) => session.direction === 'BOTH' || each.direction === session.direction,
      )
    : published.filter(({ targetZoneId }) => targetZoneId);
  // In a trial run, a direction is identified by its own id, otherwise by the zone that it leads
  // to.
  const idOf = (each: (typeof offered)[number]) => (session ? each.id : each.targetZoneId);
  const [first] = offered;
  if (!route?.id || !first) return null;
  return {
    routeId: route.id,
    routeName: route.name || route.code || 'Trayecto KELTO',
    directions: JSON.stringify(
      offered.map((each) => ({
        id: idOf(each),
        label: each.toward || (each.direction === 'VUELTA' ? 'Vuelta' : 'Ida'),
        fareUsdCents: each.fareUsdCents ?? null,
      })),
    ),
    targetZoneId: (direction && idOf(direction)) || idOf(first),
    demoRunId: session?.runId ?? '',
  };
}
