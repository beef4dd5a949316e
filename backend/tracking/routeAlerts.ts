import type { ServiceAlert } from '@/domain/corridors';

import { incidentsBetween } from '../units/incidents';
import type { World } from '../world';

const CURRENT_MS = 60 * 60_000;

/**
 * What everybody on the route is told about a driver's report. Other reports only concern the
 * driver's own unit.
 */
const NEWS: Record<string, Pick<ServiceAlert, 'type' | 'title' | 'message'>> = {
  TRAFFIC: { type: 'INFO', title: 'Tráfico fuerte', message: 'Las unidades pueden tardar más.' },
  ROAD_CLOSED: { type: 'WARNING', title: 'Vía cerrada', message: 'Puede haber desvíos.' },
  ACCIDENT: { type: 'WARNING', title: 'Accidente en la vía', message: 'Puede haber demoras.' },
  ROUTE_SUSPENDED: {
    type: 'DANGER',
    title: 'Trayecto suspendido',
    message: 'Un conductor reportó que el trayecto está suspendido.',
  },
};

/** One alert of each kind, from the reports of the last hour. */
export function routeAlerts(world: World, routeId: string): ServiceAlert[] {
  const now = world.clock.now();
  const current = incidentsBetween(world, [now - CURRENT_MS, now]).filter(
    (incident) => incident.routeId === routeId,
  );
  return [...new Set(current.map(({ type }) => type))].flatMap((type) => {
    const news = NEWS[type];
    return news ? [{ id: `aviso-${routeId}-${type}`.toLowerCase(), target: 'ROUTE', ...news }] : [];
  });
}
