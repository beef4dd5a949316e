import type { Charge } from '@/backend/fares/fareCharge';
import type { Ride } from '@/backend/rides/ride';
import type { World } from '@/backend/world';

/**
 * Calculates how much money everybody must have, not from the ledger but from what has happened:
 * rides, orders and the service's own percentages.
 */

const sum = (amounts: readonly number[]) => amounts.reduce((total, cents) => total + cents, 0);

const isCash = ({ paymentMethod }: Ride) => paymentMethod.endsWith('CASH');

const fareOf = ({ fareUsdCents, extraUsdCents }: Ride) => fareUsdCents + extraUsdCents;
const surchargeOf = ({ stopChange }: Ride) =>
  stopChange?.surcharge?.status === 'PAID' ? stopChange.surcharge.cents : 0;

const isConfirmed = ({ status }: Charge) => status === 'CONFIRMED';

function ordersOf(world: World, accountId: string, purpose: string) {
  const isMeant = (order: { purpose: string; status: string }) =>
    order.purpose === purpose && order.status === 'PAID';
  return world.ordersOf(accountId).filter(isMeant);
}

/** What a passenger's wallet must hold, in cents. Only correct while they have no current ride. */
export function walletOf(world: World, accountId: string): number {
  const spent = world
    .ridesOfPassenger(accountId)
    .filter(({ status }) => status === 'COMPLETED')
    .map((ride) => {
      const isTransferred = ride.paymentMethod === 'PAGO_MOVIL' && ride.paymentStatus === 'PAID';
      const isOwn = ride.paymentMethod === 'KELTO_BALANCE' && !ride.isFree;
      const fare = isTransferred || isOwn ? fareOf(ride) : 0;
      return fare + (isCash(ride) ? 0 : surchargeOf(ride));
    });
  // Money transferred late, twice or for a ride that never took place belongs to the passenger.
  const transferred = ['RECHARGE', 'RIDE'].flatMap((purpose) =>
    ordersOf(world, accountId, purpose),
  );
  const onBoard = world.chargesOf(accountId).filter(isConfirmed);
  return (
    sum(transferred.map(({ cents }) => cents)) -
    sum(spent) -
    sum(onBoard.map(({ fareCents, feeCents }) => fareCents + feeCents))
  );
}

/** What a unit must have earned, in cents, with all payouts and all debts that were paid back. */
export function earnedBy(world: World, unitId: string): number {
  const paid = world
    .ridesOfUnit(unitId)
    .filter(({ status, paymentStatus }) => status === 'COMPLETED' && paymentStatus === 'PAID');
  const onBoard = world.charges.all().filter((charge) => charge.unitId === unitId);
  const paidBack = ordersOf(world, world.units.get(unitId)!.driverId, 'DEBT');
  const fromElsewhere =
    sum(onBoard.filter(isConfirmed).map(({ fareCents }) => fareCents)) +
    sum(paidBack.map(({ cents }) => cents));
  const fromRides = sum(
    paid.map((ride) => {
      const total = fareOf(ride) + surchargeOf(ride);
      const share = Math.round((total * (ride.commissionPercent ?? NaN)) / 100);
      return (isCash(ride) ? 0 : total) - share;
    }),
  );
  return fromRides + fromElsewhere;
}
