import type { ServiceAlert } from '@/domain/corridors';
import type { IncidentType } from '@/domain/units';

import type { Trayecto } from '../town/trayectos';
import { incidentsBetween } from '../units/incidents';
import type { World } from '../world';

const CURRENT_MS = 30 * 60_000;

/**
 * What everybody on the route is told about a driver's report. Null if it only concerns the
 * driver's own unit.
 */
const NEWS: Record<IncidentType, Pick<ServiceAlert, 'type' | 'title' | 'message'> | null> = {
  TRAFFIC: { type: 'INFO', title: 'Tráfico fuerte', message: 'Las unidades pueden tardar más.' },
  ROAD_CLOSED: { type: 'WARNING', title: 'Vía cerrada', message: 'Puede haber desvíos.' },
  ACCIDENT: { type: 'WARNING', title: 'Accidente en la vía', message: 'Puede haber demoras.' },
  BREAKDOWN: null,
  SECURITY: null,
  ROUTE_SUSPENDED: {
    type: 'DANGER',
    title: 'Trayecto suspendido',
    message: 'Un conductor reportó que el trayecto está suspendido.',
  },
  OTHER: null,
};

/**
 * One alert of each kind, from the latest reports. The code is in front, because one list may show
 * the alerts of all routes.
 */
export function routeAlerts(world: World, { id: routeId, code }: Trayecto): ServiceAlert[] {
  const now = world.clock.now();
  const current = incidentsBetween(world, [now - CURRENT_MS, now]).filter(
    (incident) => incident.routeId === routeId,
  );
  return [...new Set(current.map(({ type }) => type))].flatMap((type) => {
    const news = NEWS[type];
    if (!news) return [];
    const id = `aviso-${routeId}-${type}`.toLowerCase();
    return [{ ...news, id, target: 'ROUTE', title: `${code} · ${news.title}` }];
  });
}
