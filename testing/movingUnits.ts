/*
 * Makes up tracked units whose places follow from their index and the time alone. Each runs up and
 * down one line at a constant speed: placeAlong turns its distance into a point and the next
 * vertex, which give the heading and the quick path. A later time moves the same units on.
 */
import { TRAYECTOS } from '@/backend/town/trayectos';
import type { TrackedUnit } from '@/domain/corridors';
import { between, distanceMeters } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';

const METERS_PER_SECOND = 10;
const TYPES = ['CARRO_PUESTO', 'BUSETA', 'VAN', 'AUTOBUS'] as const;

/** What the service would say of so many vehicles that drive up and down the town's lines. */
export function movingUnits(count: number, now = Date.now()): TrackedUnit[] {
  return Array.from({ length: count }, (_, index) => {
    const { id, code, name, color, line, lengthMeters } =
      TRAYECTOS[index % TRAYECTOS.length] ?? TRAYECTOS[0]!;
    const lap = 2 * lengthMeters;
    // The index shifts units that share a line, so they don't all start from one place.
    const driven = (index * 397 + (now / 1000) * METERS_PER_SECOND) % lap;
    const isOutward = driven < lengthMeters;
    // On a line of 1000 m, a unit that has driven 1300 m of its 2000 m lap is on its way back, 700
    // m from the line's start.
    const { point, next } = placeAlong(line, isOutward ? driven : lap - driven);
    // On the way back the next vertex lies behind the unit, so the ends are swapped to keep the
    // heading in the direction of travel.
    const [from, to] = isOutward ? [point, next] : [next, point];
    const direction = isOutward ? 'IDA' : 'VUELTA';
    return {
      id: `unidad-${index}`,
      journeyId: `jornada-${index}`,
      code: `KM-${String(index + 1).padStart(3, '0')}`,
      plate: `AB${index}CD`,
      type: TYPES[index % TYPES.length] ?? 'VAN',
      driverId: `conductor-${index}`,
      driverName: 'Luis Rojas',
      status: 'ACTIVE',
      signal: 'LIVE',
      lastSeenAt: new Date(now).toISOString(),
      ...point,
      heading: ((Math.atan2(to.lng - from.lng, to.lat - from.lat) * 180) / Math.PI + 360) % 360,
      speed: METERS_PER_SECOND,
      routeId: id,
      routeCode: code,
      routeColor: color,
      route: { id, code, name, color },
      direction,
      activeSession: { direction },
      targetZoneId: '',
      toward: '',
      comfort: 'AIR',
      seatsAvailable: 3,
      availableSeats: 3,
      occupancy: 1,
      capacity: 4,
      occupancyStatus: 'AVAILABLE',
      quickAvailable: true,
      quickPath: [{ id, polyline: '', from, to }],
    };
  });
}

function placeAlong(line: readonly Point[], meters: number): { point: Point; next: Point } {
  let left = meters;
  for (let index = 1; index < line.length; index += 1) {
    const [from, to] = [line[index - 1]!, line[index]!];
    const length = distanceMeters(from, to);
    if (left <= length) return { point: between(from, to, left / length), next: to };
    left -= length;
  }
  // Reached when the distance exceeds the sum of the segments: the unit then stands at the line's
  // end.
  const last = line.at(-1)!;
  return { point: last, next: last };
}
