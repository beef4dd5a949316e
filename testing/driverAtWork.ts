import type { Ride, RideWishes } from '@/backend/rides/ride';
import { createRide } from '@/backend/rides/rides';
import { sampleRide } from '@/backend/seeds/sampleRide';
import type { Service } from '@/backend/service';
import { directionsOf } from '@/backend/town/trayectos';
import { api } from '@/core/api/client';

import { signInAs } from './signInAs';

export const UNIT_ID = 'unidad-mixta';
export const UNIT_PATH = `/driver/units/${UNIT_ID}`;

const ROUTE = 'trayecto-t-01';
const [there] = directionsOf(ROUTE);
export const line = there?.line ?? [];

export const post = <T = unknown>(path: string, body: object = {}) =>
  api<T>(path, { method: 'POST', body: JSON.stringify(body) });

export const signInDriver = () => signInAs('mixta@example.com');

/** Signs the phone in as a driver whose unit sets out for the end of the trayecto. */
export async function goToWork(): Promise<void> {
  await signInDriver();
  await post(`${UNIT_PATH}/start`, { routeId: ROUTE, ...line[0] });
  await post(`${UNIT_PATH}/kelto-journey`, { targetZoneId: there?.zoneId, seatCapacity: 4 });
}

/** Makes somebody at that point of the unit's route ask for a ride to its end. */
export function askAt(
  service: Service,
  who: string,
  index: number,
  changes: Partial<RideWishes> = {},
): Ride {
  const meetingPoint = { ...(line[index] ?? { lat: 0, lng: 0 }), label: `Parada ${index}` };
  const wishes = sampleRide({ origin: meetingPoint, meetingPoint, ...changes });
  return createRide(service.world, `cuenta-${who}`, wishes);
}
