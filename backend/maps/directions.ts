import { between, distanceMeters, encodePolyline, lengthMeters } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';

import { streetAt } from './places';

export type Travel = 'walking' | 'driving';

const METERS_PER_SECOND: Record<Travel, number> = { walking: 4.8 / 3.6, driving: 25 / 3.6 };

/** A way around the blocks of a town: along, across and along again. */
export function directions(from: Point, to: Point, travel: Travel) {
  const middle = between(from, to, 0.5);
  const corners = [
    from,
    { lat: from.lat, lng: middle.lng },
    { lat: to.lat, lng: middle.lng },
    to,
  ].filter((point, index, all) => index === 0 || distanceMeters(all[index - 1] ?? to, point) > 1);
  const line = corners.length > 1 ? corners : [from, to];

  const measured = (stretch: Point[]) => {
    const meters = lengthMeters(stretch);
    return {
      distance: { value: Math.round(meters) },
      duration: { value: Math.max(1, Math.round(meters / METERS_PER_SECOND[travel])) },
    };
  };
  const steps = line.slice(1).map((point, index) => {
    const stretch = [line[index] ?? from, point];
    return {
      instruction: instruction(line[index - 1], line[index] ?? from, point),
      ...measured(stretch),
      polyline: encodePolyline(stretch),
    };
  });
  return [{ legs: [{ ...measured(line), steps }], overviewPolyline: encodePolyline(line) }];
}

function instruction(before: Point | undefined, corner: Point, next: Point): string {
  const street = streetAt(between(corner, next, 0.5));
  const where = street ? ` por ${street}` : '';
  if (!before) return `Comienza${where || ' hacia tu destino'}`;
  const turn =
    (corner.lng - before.lng) * (next.lat - corner.lat) -
    (corner.lat - before.lat) * (next.lng - corner.lng);
  return `Gira a la ${turn > 0 ? 'izquierda' : 'derecha'}${where}`;
}
