import { serviceNow } from '@/core/api/serviceTime';
import { type Coordinates, placeOf } from '@/domain/coordinates';
import type { DemoSession } from '@/domain/rides';
import type { DemoSessionAnswer } from '@/passenger/demo/useDemoSession';
import { directedPath, projectOnDirectedPath } from '@/passenger/trayectos/timeline/directedPaths';

import { quickParams, quickSelection } from '../quickParams';
import type { AutomaticParams, AutomaticWishes } from './rules';

type DemoUnit = NonNullable<DemoSession['fleet']>[number];

const [OLDEST_MS, AHEAD_MS] = [45_000, 5000];
const PASSENGER_WITHIN_METERS = 2500;
const VEHICLE_WITHIN_METERS = 120;

interface Search {
  userId: string;
  params: AutomaticParams;
  wishes: AutomaticWishes;
  position: Coordinates;
}

/**
 * The simulated vehicle that would arrive first, or null. Throws if the trial run is over or
 * doesn't include this direction.
 */
export function chooseDemoUnit(answer: DemoSessionAnswer | null, search: Search): DemoUnit | null {
  const { userId, params, wishes, position } = search;
  const session = answer?.session;
  const isOurs =
    answer?.userId === userId &&
    session?.runId === params.demoRunId &&
    session.route?.id === params.routeId &&
    session.expiresAt > serviceNow();
  if (!session || !isOurs) throw new Error('La sesión de prueba terminó. Regresa a Inicio.');
  const direction = session.route.directions.find(({ id }) => id === wishes.directionId);
  const isOpen =
    direction && (session.direction === 'BOTH' || session.direction === direction.direction);
  if (!isOpen) throw new Error('Este sentido no está disponible en la sesión de prueba.');

  const fits = (unit: DemoUnit) => {
    const age = serviceNow() - Date.parse(unit.lastSeenAt);
    return (
      unit.id.startsWith('demo-kelto-') &&
      unit.id !== params.excludeUnitId &&
      Boolean(unit.journeyId && unit.targetZoneId) &&
      unit.routeId === params.routeId &&
      unit.direction === direction.direction &&
      (!direction.targetZoneId || unit.targetZoneId === direction.targetZoneId) &&
      !(unit.seatsAvailable < wishes.seats) &&
      (wishes.comfort === 'ANY' || unit.comfort === wishes.comfort) &&
      age <= OLDEST_MS &&
      age >= -AHEAD_MS
    );
  };
  const fleet = Array.isArray(session.fleet) ? session.fleet : [];
  const [first] = fleet
    .filter(fits)
    .flatMap((unit) => {
      const way = wayTo(unit, position);
      return way ? [{ unit, ...way }] : [];
    })
    .sort((a, b) => compare(a.seconds, b.seconds) || a.meters - b.meters);
  return first?.unit ?? null;
}

/** Two vehicles that stand still count as equal, since Infinity minus Infinity is NaN. */
const compare = (a: number, b: number) => (a === b ? 0 : a - b);

function wayTo(unit: DemoUnit, position: Coordinates) {
  const path = directedPath(unit)?.path ?? [];
  const own = projectOnDirectedPath(position, path);
  const vehicle = projectOnDirectedPath(placeOf(unit), path);
  if (!own || !vehicle || own.distance > PASSENGER_WITHIN_METERS) return null;
  if (vehicle.distance > VEHICLE_WITHIN_METERS || vehicle.offset > own.offset) return null;
  const meters = own.offset - vehicle.offset;
  const speed = Math.max(Number(unit.speed) || 0, Number(unit.demoEtaSpeed) || 0);
  return { meters, seconds: speed > 0 ? meters / speed : Infinity };
}

/** The parameters for the screen that requests this vehicle. */
export const demoRequestParams = (
  unit: DemoUnit,
  { params, wishes, position }: Search,
  originLabel: string,
) =>
  quickParams({
    selection: { ...quickSelection(unit), demo: true, seats: wishes.seats },
    comfort: unit.comfort,
    demoRunId: params.demoRunId,
    mode: 'CORRIDOR',
    origin: position,
    originLabel,
    destination: directedPath(unit)?.path.at(-1),
  });
