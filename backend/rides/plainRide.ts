import type { Place } from '@/domain/geometry';

import { FIRST_RATE } from '../ledger/money';
import { WHOLE_VEHICLE_SEATS } from '../quotes/plan';
import type { TownDirection } from '../town/trayectos';
import { PLAIN_WISHES } from './ride';
import type { RideWishes } from './ride';

/** A ride between two places on the line, by default with one seat and paid in cash. */
export const plainRide = (
  { trayecto, direction }: TownDirection,
  from: Place,
  to: Place,
  changes: Partial<RideWishes> = {},
): RideWishes => ({
  ...PLAIN_WISHES,
  origin: from,
  meetingPoint: from,
  destination: to,
  corridorDropoff: to,
  routeId: trayecto.id,
  direction,
  fareUsdCents:
    trayecto.fareUsdCents * (changes.exclusive ? WHOLE_VEHICLE_SEATS : (changes.partySize ?? 1)),
  paymentMethod: 'CASH',
  exchangeRate: FIRST_RATE,
  ...changes,
});
