import type { Place } from '@/domain/geometry';

import { FIRST_RATE } from '../ledger/money';
import type { TownDirection } from '../town/trayectos';
import { PLAIN_WISHES } from './ride';
import type { RideWishes } from './ride';

/** A ride with one seat, paid in cash, between two places on the line. */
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
  fareUsdCents: trayecto.fareUsdCents,
  paymentMethod: 'CASH',
  exchangeRate: FIRST_RATE,
  ...changes,
});
