import { EXCHANGE_RATE } from '../ledger/money';
import type { RideWishes } from '../rides/ride';
import { TRAYECTOS } from '../town/trayectos';

/** One seat from the middle of the town to the end of the first trayecto. */
export function sampleRide(changes: Partial<RideWishes> = {}): RideWishes {
  const [trayecto] = TRAYECTOS;
  const start = trayecto?.line[15];
  const end = trayecto?.line.at(-1);
  if (!trayecto || !start || !end) throw new Error('The town has no trayecto');
  return {
    origin: { ...start, label: 'Avenida Bolívar, Centro' },
    meetingPoint: { ...start, label: 'Avenida Bolívar, Centro' },
    destination: { ...end, label: 'Centro Comercial Tipuro' },
    corridorDropoff: end,
    routeId: trayecto.id,
    direction: 'IDA',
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
  };
}
