import type { DirectionsRoute } from '@/domain/directions';
import { encodePolyline, pointAlong } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';

import type { Stretch, Way } from '../town/roads';
import { streetAt } from './places';

/**
 * A route in the format that maps and ride plans read. Its distances are never 0, since they would
 * take that for no route.
 */
export function directions({ stretches, ...whole }: Way): DirectionsRoute[] {
  const steps = stretches.map((stretch, index) => ({
    instruction: instruction(stretches[index - 1], stretch),
    ...measured(stretch),
    polyline: encodePolyline(stretch.line),
  }));
  const line = stretches.flatMap((stretch) => stretch.line);
  return [{ legs: [{ ...measured(whole), steps }], overviewPolyline: encodePolyline(line) }];
}

const measured = ({ meters, seconds }: Omit<Stretch, 'line'>) => ({
  distance: { value: Math.max(1, Math.round(meters)) },
  duration: { value: Math.max(1, Math.round(seconds)) },
});

function instruction(before: Stretch | undefined, { line, meters }: Stretch): string {
  const [corner, next] = line;
  const street = streetAt(pointAlong(line, meters / 2));
  const where = street ? ` por ${street}` : '';
  const last = before?.line.slice(-2);
  if (!last || !corner || !next) return `Comienza${where || ' recto'}`;
  const turn = turnDegrees(last, [corner, next]);
  if (Math.abs(turn) < 20) return `Continúa${where || ' recto'}`;
  return `Gira a la ${turn > 0 ? 'izquierda' : 'derecha'}${where}`;
}

/**
 * The angle of the turn between two stretches, in degrees: positive to the left, negative to the
 * right.
 */
function turnDegrees(before: readonly Point[], after: readonly Point[]): number {
  const heading = ([from, to]: readonly Point[]) =>
    from && to ? (Math.atan2(to.lat - from.lat, to.lng - from.lng) * 180) / Math.PI : 0;
  return ((heading(after) - heading(before) + 540) % 360) - 180;
}
