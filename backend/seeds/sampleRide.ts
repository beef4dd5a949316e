import { plainRide } from '../rides/plainRide';
import type { RideWishes } from '../rides/ride';
import { DIRECTIONS } from '../town/trayectos';

/** The wishes of a ride from the middle of the town to the end of the first trayecto. */
export function sampleRide(changes: Partial<RideWishes> = {}): RideWishes {
  const [direction] = DIRECTIONS;
  const start = direction?.line[15];
  const end = direction?.line.at(-1);
  if (!direction || !start || !end) throw new Error('The town has no trayecto');
  const from = { ...start, label: 'Avenida Bolívar, Centro' };
  return plainRide(direction, from, { ...end, label: 'Centro Comercial Tipuro' }, changes);
}
