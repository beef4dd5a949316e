import { newId } from '../ids';
import { centsOf, ves } from '../ledger/money';
import { notNow } from '../refusal';
import { totalCents } from '../rides/ride';
import type { Ride } from '../rides/ride';
import { refundRide, settleRide } from '../rides/rideMoney';
import { waitMs } from '../town/townLife';
import type { World } from '../world';
import { NEW_ORDER } from './order';
import type { Order, Report } from './order';

const MINUTE_MS = 60_000;
/**
 * A ride's order is created when a driver accepts, but many passengers only pay at the end. The wait
 * and the ride together may take longer than half an hour.
 */
const LIFETIME_MS = { RIDE: 60 * MINUTE_MS, RECHARGE: 15 * MINUTE_MS, DEBT: 30 * MINUTE_MS };

type Wanted = Pick<Order, 'purpose' | 'accountId' | 'cents'> &
  Partial<Pick<Order, 'rideId' | 'amountVes' | 'currency'>>;

export function createOrder(world: World, wanted: Wanted): Order {
  const now = world.clock.now();
  const id = newId('orden');
  const order: Order = {
    ...NEW_ORDER,
    amountVes: ves(wanted.cents, world.exchangeRate),
    ...wanted,
    id,
    code: `KP-${id.slice(-6).toUpperCase()}`,
    createdAt: now,
    expiresAt: now + LIFETIME_MS[wanted.purpose],
  };
  world.orders.add(order);
  watchOrder(world, order);
  return order;
}

/**
 * The order that paid for the ride or, without one, the newest order. The ones before it have
 * expired. If another one is paid later, its money goes to the balance.
 */
export function orderOfRide(world: World, ride: Ride): Order | undefined {
  const orders = world.ordersOfRide(ride.id).toSorted((a, b) => b.createdAt - a.createdAt);
  const paid = orders.filter(({ status }) => status === 'PAID');
  return paid.toSorted((a, b) => (a.paidAt ?? 0) - (b.paidAt ?? 0))[0] ?? orders[0];
}

export const isOpen = ({ status }: Order): boolean => status === 'PENDING' || status === 'REVIEW';

export const isPaidByOrder = ({ paymentMethod, trial }: Ride): boolean =>
  paymentMethod === 'PAGO_MOVIL' && !trial;

/**
 * Creates the transfer order for a ride's fare. The first one is created when a driver accepts the
 * ride.
 */
export function orderFare(world: World, ride: Ride, rate = ride.exchangeRate): Order {
  const order = createOrder(world, {
    purpose: 'RIDE',
    accountId: ride.passengerId,
    rideId: ride.id,
    cents: totalCents(ride),
    amountVes: ves(totalCents(ride), rate),
  });
  // The simulated bank soon finds every fourth transfer of a passenger, even if the ride is
  // cancelled.
  if (world.ordersOf(ride.passengerId).length % 4 === 0) {
    world.clock.after(waitMs(world.life, 20), () => {
      if (world.life.isOn && world.orders.get(order.id) === order) payOrder(world, order);
    });
  }
  return order;
}

/**
 * How many trips a passenger still owes by Pago Móvil after their orders expired. A new order for
 * such a trip doesn't change that, but its money does, or a transfer under review.
 */
export function unpaidTransfers(world: World, accountId: string): number {
  const hasLapsed = (ride: Ride) =>
    ride.status === 'COMPLETED' &&
    ride.paymentStatus === 'PENDING' &&
    isPaidByOrder(ride) &&
    world.ordersOfRide(ride.id).some(({ status }) => status === 'EXPIRED');
  return world.ridesOfPassenger(accountId).filter(hasLapsed).length;
}

/** Gives a finished trip another order when the first one wasn't paid in time. */
export function renewFare(world: World, ride: Ride): Order {
  const order = orderOfRide(world, ride);
  const isOwed = ride.status === 'COMPLETED' && isPaidByOrder(ride);
  if (!isOwed) throw notNow('Este viaje no tiene un Pago Móvil por renovar.');
  if (ride.paymentStatus === 'PAID') throw notNow('Este viaje ya está pagado.');
  if (order?.status === 'REVIEW') throw notNow('Tu pago está en revisión.');
  if (order?.status === 'PENDING') return order;
  // Use today's rate, since days may have passed since the trip.
  return orderFare(world, ride, world.exchangeRate);
}

/**
 * Records that an order's money has arrived. Nothing else turns an order into money. The money also
 * counts if the order had expired, or if the ride or recharge was cancelled in the meantime.
 */
export function payOrder(world: World, order: Order): void {
  if (order.status === 'PAID') return;
  const now = world.clock.now();
  const { id, accountId, rideId } = order;
  const ride = world.rides.get(rideId);
  const isOwed = ride !== undefined && !['PAID', 'REFUNDED'].includes(ride.paymentStatus);
  const isInTime = isOpen(order) || (isOwed && !hasNoTrip(ride));
  // A late transfer counts at today's rate. Otherwise, people could wait until the bolívar is worth
  // less.
  const cents = isInTime ? order.cents : centsOf(order.amountVes, world.exchangeRate);
  world.orders.update(order, { status: 'PAID', cents, paidAt: now, endedAt: now });
  forgetSender(world, order);
  if (order.purpose === 'RECHARGE') {
    world.ledger.move(`recharge/${id}`, 'bank', `wallet/${accountId}`, cents);
  } else if (order.purpose === 'DEBT') {
    world.ledger.move(`debt/${id}`, 'bank', `driver/${accountId}`, cents);
  } else if (isOwed) {
    world.ledger.move(`order/${id}`, 'bank', `ride/${rideId}`, cents);
    followOrder(world, order, 'PAID');
    dropFareOrders(world, ride);
  } else {
    // The ride is already paid for or refunded, or is no longer in memory, so the money goes to the
    // balance.
    world.ledger.move(`order/${id}`, 'bank', `wallet/${accountId}`, cents);
    if (ride) world.raise({ type: 'ride-refunded', ride, cents });
  }
  world.raise({ type: 'order-paid', order });
}

/** Removes the phone from which the transfer was sent. It is only needed to find the money. */
export function forgetSender(world: World, order: Order): void {
  const { report } = order;
  if (report?.senderPhone) world.orders.update(order, { report: { ...report, senderPhone: '' } });
}

/** Begins the review of a transfer that wasn't found automatically. */
export function reviewOrder(world: World, order: Order, report: Report | null = null): void {
  if (order.status === 'REVIEW') return;
  if (order.status !== 'PENDING') throw notNow('Esta orden ya no está abierta.');
  world.orders.update(order, { status: 'REVIEW', report });
  followOrder(world, order, 'REVIEW');
  watchOrder(world, order);
}

/** Ends a review in which the reported money wasn't found. */
export function refuseReport(world: World, order: Order): void {
  if (order.status !== 'REVIEW') throw notNow('Esta orden no está en revisión.');
  world.orders.update(order, { status: 'EXPIRED', endedAt: world.clock.now() });
  const ride = world.rides.get(order.rideId);
  if (ride?.paymentStatus === 'REVIEW') world.rides.update(ride, { paymentStatus: 'PENDING' });
  world.raise({ type: 'order-refused', order });
}

export function endOrder(world: World, order: Order, status: 'EXPIRED' | 'CANCELLED'): void {
  if (order.status === status) return;
  if (order.status !== 'PENDING') throw notNow('Esta orden ya no se puede cancelar.');
  world.orders.update(order, { status, endedAt: world.clock.now() });
}

/**
 * Cancels the orders of a ride that no longer needs a payment. An order under review stays: if its
 * money is found, it goes to the balance.
 */
export function dropFareOrders(world: World, ride: Ride): void {
  for (const order of world.ordersOfRide(ride.id)) {
    if (order.status === 'PENDING') endOrder(world, order, 'CANCELLED');
  }
}

const hasNoTrip = ({ endedAt, status }: Ride) => endedAt !== null && status !== 'COMPLETED';

/** Gives the ride the payment status of its order, or refunds it when there was no trip. */
function followOrder(world: World, order: Order, status: 'REVIEW' | 'PAID'): void {
  const ride = world.rides.get(order.rideId);
  if (!ride) return;
  if (hasNoTrip(ride)) {
    if (status !== 'PAID') return;
    refundRide(world, ride);
    world.rides.update(ride, { paymentStatus: 'REFUNDED' });
    return;
  }
  const paidAt = status === 'PAID' ? world.clock.now() : null;
  world.rides.update(ride, { paymentStatus: status, paidAt });
  settleRide(world, ride);
  if (status === 'PAID') world.raise({ type: 'ride-paid', ride });
}

/**
 * Makes an order expire in time, unless it is under review. In a simulated town, it also makes the
 * bank find the money. Called again whenever the conditions for this have changed, and after a
 * restart.
 */
export function watchOrder(world: World, order: Order): void {
  const at = (time: number, isDue: () => boolean, task: () => void) =>
    world.clock.after(Math.max(0, time - world.clock.now()), () => {
      if (world.orders.get(order.id) === order && isDue()) task();
    });
  const paysAt = whenPaid(world, order);
  if (paysAt !== null && isOpen(order)) {
    const { status } = order;
    const isSame = () => order.status === status;
    at(
      paysAt,
      () => world.life.isOn && isSame(),
      () => payOrder(world, order),
    );
  }
  if (order.status !== 'PENDING') return;
  at(
    order.expiresAt,
    () => order.status === 'PENDING',
    () => endOrder(world, order, 'EXPIRED'),
  );
}

export function resumeOrders(world: World): void {
  for (const order of world.orders.all()) {
    if (isOpen(order)) watchOrder(world, order);
    // Earlier versions kept it. In the history, it would stay even after its owner has left.
    if (order.status === 'PAID') forgetSender(world, order);
  }
}

/**
 * When the simulated bank finds the money. Null if the passenger isn't expected to pay yet, since
 * most people pay for a ride only once they are aboard.
 */
function whenPaid({ life, rides }: World, order: Order): number | null {
  const { createdAt, report, purpose } = order;
  if (order.status === 'REVIEW') return report && report.at + waitMs(life, 10);
  if (purpose === 'RECHARGE') return createdAt + waitMs(life, 20);
  if (purpose === 'DEBT') return createdAt + waitMs(life, 15);
  const boardedAt = rides.get(order.rideId)?.boardedAt;
  return boardedAt ? Math.max(boardedAt, createdAt) + waitMs(life, 25) : null;
}
