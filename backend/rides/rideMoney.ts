import type { StopChangeProposal } from '@/domain/rides';
import { isManualKeltoPayment, type PaymentMethod } from '@/domain/tripPayment';

import { standingOf } from '../drivers/standing';
import type { Pot } from '../ledger/ledger';
import { percentOf } from '../ledger/money';
import { countTrip } from '../referrals/referrals';
import { notNow } from '../refusal';
import type { World } from '../world';
import { commissionCents, dueSurcharge, paidCents, totalCents } from './ride';
import type { Ride } from './ride';

/**
 * What a ride does in the ledger. Each step is booked under a name of its own, so that a repeated one
 * moves nothing, and in the same moment as the change of the ride.
 */

/** By these names the entries of a ride are found when it goes to rest. */
export const RIDE_STEPS = ['hold', 'usdt', 'cash', 'refund', 'settlement', 'commission'] as const;
type RideStep = (typeof RIDE_STEPS)[number];
const nameOf = (step: RideStep, { id }: Ride) => `${step}/${id}`;

/** The driver is still to be handed the money. */
export const owesCash = ({ paymentMethod, paymentStatus }: Ride): boolean =>
  isManualKeltoPayment(paymentMethod) && paymentStatus === 'DUE';

/** All that is still to be handed over: the fare, or what another drop-off costs after it was paid. */
export const cashDue = (ride: Ride): number =>
  (owesCash(ride) ? totalCents(ride) : 0) + (dueSurcharge(ride)?.cents ?? 0);

/** Whoever confirms an amount means what the ride costs now, not what a screen showed before. */
export function mustCost(
  ride: Ride,
  expectedCents: number | null | undefined,
  cents = totalCents(ride),
): void {
  if ((expectedCents ?? cents) !== cents) throw notNow('El importe cambió. Actualiza el viaje.');
}

const heldBy = ({ id }: Ride): Pot => `ride/${id}`;
const walletOf = ({ passengerId }: Ride): Pot => `wallet/${passengerId}`;
/** Who pays the fare of a ride by balance. */
const payerOf = (ride: Ride): Pot => (ride.isFree ? 'kelto' : walletOf(ride));

/** How the payment of a ride begins. What counts as held or paid has come from somewhere. */
type FirstStep =
  | { status: 'PENDING' | 'DUE' }
  | { status: 'HELD' | 'PAID'; step: RideStep; from: (ride: Ride) => Pot };

/** To both sides HELD is told as a balance that is reserved, and DUE as cash. */
const FIRST_STEPS: Record<PaymentMethod, FirstStep> = {
  KELTO_BALANCE: { status: 'HELD', step: 'hold', from: payerOf },
  PAGO_MOVIL: { status: 'PENDING' },
  CASH: { status: 'DUE' },
  USD_CASH: { status: 'DUE' },
  // Paid before the ride was asked for.
  USDT: { status: 'PAID', step: 'usdt', from: () => 'bank' },
};

export const firstPaymentStatus = (method: PaymentMethod) => FIRST_STEPS[method].status;

/** Refused when the balance is too low. */
export function holdFare({ ledger }: World, ride: Ride): void {
  const first = FIRST_STEPS[ride.paymentMethod];
  if (ride.trial || !('from' in first)) return;
  ledger.move(nameOf(first.step, ride), first.from(ride), heldBy(ride), totalCents(ride));
}

export function bookCash({ ledger }: World, ride: Ride): void {
  ledger.move(nameOf('cash', ride), 'cash', 'cash', totalCents(ride));
}

/**
 * Books the surcharge for another drop-off on a ride that is paid already: from the balance at once, or in
 * cash.
 */
export function paySurcharge({ ledger }: World, ride: Ride): void {
  const { stopChange } = ride;
  if (!stopChange) return;
  const isCash = isManualKeltoPayment(ride.paymentMethod);
  const [from, to]: [Pot, Pot] = isCash ? ['cash', 'cash'] : [walletOf(ride), heldBy(ride)];
  ledger.move(`extra/${stopChange.id}`, from, to, stopChange.extraCents);
}

/** Whether the balance pays for another drop-off, where it has to. */
export const canAfford = (
  { ledger }: World,
  ride: Ride,
  { paymentPlan, extraCents }: Pick<StopChangeProposal, 'paymentPlan' | 'extraCents'>,
): boolean => paymentPlan?.kind !== 'WALLET_EXTRA' || ledger.balance(walletOf(ride)) >= extraCents;

/**
 * The driver has the surcharge in their hands. If the ride was settled before, Kelto's share of it is booked
 * now.
 */
export function collectSurcharge(world: World, ride: Ride): void {
  const { stopChange } = ride;
  const surcharge = dueSurcharge(ride);
  if (!stopChange || !surcharge) return;
  const before = commissionCents(ride);
  paySurcharge(world, ride);
  world.rides.update(ride, {
    stopChange: { ...stopChange, surcharge: { ...surcharge, status: 'PAID' } },
  });
  const driverId = world.units.get(ride.unitId)?.driverId;
  const share = commissionCents(ride) - before;
  if (driverId && share > 0) {
    world.ledger.move(`share/${stopChange.id}`, `driver/${driverId}`, 'kelto', share);
  }
}

/** Without a trip all that the ride holds goes back to the balance, or to Kelto. */
export function refundRide(world: World, ride: Ride): void {
  const cents = world.ledger.balance(heldBy(ride));
  if (cents === 0) return;
  world.ledger.move(nameOf('refund', ride), heldBy(ride), payerOf(ride), cents);
  if (!ride.isFree) world.raise({ type: 'ride-refunded', ride, cents });
}

/**
 * The driver gets what the ride holds, and owes Kelto its share; of a ride that they were paid for in
 * cash the share alone. Waits until the ride is both completed and paid.
 */
export function settleRide(world: World, ride: Ride): void {
  if (ride.status !== 'COMPLETED' || ride.paymentStatus !== 'PAID') return;
  const driverId = world.units.get(ride.unitId)?.driverId;
  if (!driverId || world.ledger.find(nameOf('commission', ride))) return;
  const { percent } = standingOf(world, driverId).level;
  const driver: Pot = `driver/${driverId}`;
  world.ledger.move(
    nameOf('settlement', ride),
    heldBy(ride),
    driver,
    world.ledger.balance(heldBy(ride)),
  );
  world.ledger.move(
    nameOf('commission', ride),
    driver,
    'kelto',
    percentOf(paidCents(ride), percent),
  );
  world.rides.update(ride, { commissionPercent: percent });
  countTrip(world, ride);
}
