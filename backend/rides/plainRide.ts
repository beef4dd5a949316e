import type { Place } from '@/domain/geometry';

import { EXCHANGE_RATE } from '../ledger/money';
import type { TownDirection } from '../town/trayectos';
import type { RideWishes } from './ride';

/** One seat along a line, from one place on it to another, for cash. */
export const plainRide = (
  { trayecto, direction }: TownDirection,
  from: Place,
  to: Place,
  changes: Partial<RideWishes> = {},
): RideWishes => ({
  origin: from,
  meetingPoint: from,
  destination: to,
  corridorDropoff: to,
  routeId: trayecto.id,
  direction,
  partySize: 1,
  exclusive: false,
  comfort: 'ANY',
  pickupMode: 'WALK_TO_PICKUP',
  arrivalMode: 'CORRIDOR',
  fareUsdCents: trayecto.fareUsdCents,
  extraUsdCents: 0,
  aimedUnitId: null,
  isAutomatic: false,
  paymentMethod: 'CASH',
  exchangeRate: EXCHANGE_RATE,
  ...changes,
});
