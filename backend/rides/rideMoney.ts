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
 * How rides change the ledger. Each step is booked under its own id, so that repeating it moves no
 * money. It is saved together with the change of the ride.
 */

/**
 * The steps from which the ids of a ride's entries are made. They are also used to find these
 * entries when the ride is moved out of memory.
 */
export const RIDE_STEPS = ['hold', 'usdt', 'cash', 'refund', 'settlement', 'commission'] as const;
type RideStep = (typeof RIDE_STEPS)[number];
const nameOf = (step: RideStep, { id }: Ride) => `${step}/${id}`;

/** Whether the driver still has to receive the fare in cash. */
export const owesCash = ({ paymentMethod, paymentStatus }: Ride): boolean =>
  isManualKeltoPayment(paymentMethod) && paymentStatus === 'DUE';

/**
 * All the cash that the driver still has to receive: the fare, or a surcharge for another drop-off
 * if the fare was paid before.
 */
export const cashDue = (ride: Ride): number =>
  (owesCash(ride) ? totalCents(ride) : 0) + (dueSurcharge(ride)?.cents ?? 0);

/**
 * Refuses a confirmation whose amount isn't the current price, because the screen was out of date.
 */
export function mustCost(
  ride: Ride,
  expectedCents: number | null | undefined,
  cents = totalCents(ride),
): void {
  if ((expectedCents ?? cents) !== cents) throw notNow('El importe cambió. Actualiza el viaje.');
}

const heldBy = ({ id }: Ride): Pot => `ride/${id}`;
const walletOf = ({ passengerId }: Ride): Pot => `wallet/${passengerId}`;
/** Who pays the fare of a ride that is paid from the balance. */
const payerOf = (ride: Ride): Pot => (ride.isFree ? 'kelto' : walletOf(ride));

/**
 * How the payment of a ride begins. Money that counts as held or paid must have come from
 * somewhere.
 */
type FirstStep =
  | { status: 'PENDING' | 'DUE' }
  | { status: 'HELD' | 'PAID'; step: RideStep; from: (ride: Ride) => Pot };

/** Passengers and drivers see HELD as a reserved balance, and DUE as cash. */
const FIRST_STEPS: Record<PaymentMethod, FirstStep> = {
  KELTO_BALANCE: { status: 'HELD', step: 'hold', from: payerOf },
  PAGO_MOVIL: { status: 'PENDING' },
  CASH: { status: 'DUE' },
  USD_CASH: { status: 'DUE' },
  // Paid before the ride was requested.
  USDT: { status: 'PAID', step: 'usdt', from: () => 'bank' },
};

export const firstPaymentStatus = (method: PaymentMethod) => FIRST_STEPS[method].status;

/**
 * Books the money for a fare that is held or paid from the start. Fails if the balance is too low.
 */
export function holdFare({ ledger }: World, ride: Ride): void {
  const first = FIRST_STEPS[ride.paymentMethod];
  if (ride.trial || !('from' in first)) return;
  ledger.move(nameOf(first.step, ride), first.from(ride), heldBy(ride), totalCents(ride));
}

export function bookCash({ ledger }: World, ride: Ride): void {
  ledger.move(nameOf('cash', ride), 'cash', 'cash', totalCents(ride));
}

/**
 * Books the surcharge for another drop-off on a ride that was already paid: from the balance or in
 * cash.
 */
export function paySurcharge({ ledger }: World, ride: Ride): void {
  const { stopChange } = ride;
  if (!stopChange) return;
  const isCash = isManualKeltoPayment(ride.paymentMethod);
  const [from, to]: [Pot, Pot] = isCash ? ['cash', 'cash'] : [walletOf(ride), heldBy(ride)];
  ledger.move(`extra/${stopChange.id}`, from, to, stopChange.extraCents);
}

/**
 * Whether the balance covers the surcharge for another drop-off. Always true if it isn't paid from
 * the balance.
 */
export const canAfford = (
  { ledger }: World,
  ride: Ride,
  { paymentPlan, extraCents }: Pick<StopChangeProposal, 'paymentPlan' | 'extraCents'>,
): boolean => paymentPlan?.kind !== 'WALLET_EXTRA' || ledger.balance(walletOf(ride)) >= extraCents;

/**
 * The driver has received the surcharge in cash. If the ride was settled before, Kelto's share of
 * the surcharge is booked now.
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

/**
 * After a ride without a trip, returns all the money that it holds to the balance, or to Kelto if
 * the ride was free.
 */
export function refundRide(world: World, ride: Ride): void {
  const cents = world.ledger.balance(heldBy(ride));
  if (cents === 0) return;
  world.ledger.move(nameOf('refund', ride), heldBy(ride), payerOf(ride), cents);
  if (!ride.isFree) world.raise({ type: 'ride-refunded', ride, cents });
}

/**
 * Pays the driver what the ride holds, and charges them Kelto's share. A ride that was paid in cash
 * holds nothing, so the driver only owes the share. Does nothing until the ride is both completed
 * and paid.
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
