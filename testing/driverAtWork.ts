import type { Ride, RideWishes } from '@/backend/rides/ride';
import { createRide } from '@/backend/rides/rides';
import { sampleRide } from '@/backend/seeds/sampleRide';
import type { Service } from '@/backend/service';
import { directionsOf } from '@/backend/town/trayectos';
import { api } from '@/core/api/client';
import { persistSession } from '@/core/session/storedSession';

import { DEMO_PASSWORD } from './localService';

export const UNIT_ID = 'unidad-mixta';
export const UNIT_PATH = `/driver/units/${UNIT_ID}`;

const ROUTE = 'trayecto-t-01';
const [there] = directionsOf(ROUTE);
const line = there?.line ?? [];

export const post = <T = unknown>(path: string, body: object = {}) =>
  api<T>(path, { method: 'POST', body: JSON.stringify(body) });

export async function signInDriver(): Promise<void> {
  const account = { emailOrPhone: 'mixta@example.com', password: DEMO_PASSWORD, role: 'DRIVER' };
  await persistSession(await post('/auth/login', account));
}

/** The phone is signed in as a driver whose unit stands at the beginning of its way, with four seats. */
export async function goToWork(): Promise<void> {
  await signInDriver();
  await post(`${UNIT_PATH}/start`, { routeId: ROUTE, ...line[0] });
  await post(`${UNIT_PATH}/kelto-journey`, { targetZoneId: there?.zoneId, seatCapacity: 4 });
}

/** Somebody waits at that point of the unit's way, and asks for a ride to its end. */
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
