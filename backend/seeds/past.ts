import { DAY_MS, dayStart } from '@/domain/venezuelaTime';

import { newAccount, referralCode } from '../accounts/account';
import { confirmCharge, raiseCharge } from '../fares/fareCharges';
import { finishPayouts, payOut, TRANSFER_MS } from '../finance/payouts';
import { createOrder, endOrder, orderOfRide } from '../orders/orders';
import { recharge } from '../orders/recharges';
import { book } from '../reservations/booking';
import { acceptReservation } from '../reservations/commitment';
import { takeReminder } from '../reservations/hours';
import type { Reservation } from '../reservations/reservation';
import { cancelRide, createRide } from '../rides/rides';
import { answerTicket, openTicket, readTicket } from '../support/tickets';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import { playShift } from './pastShift';
import type { PastRide } from './pastShift';
import { sampleRide } from './sampleRide';

const HOUR_MS = DAY_MS / 24;
const MINUTE_MS = HOUR_MS / 60;
const PASSENGER = 'cuenta-pasajera';
const DRIVER = 'cuenta-mixta';

const METHODS = ['KELTO_BALANCE', 'PAGO_MOVIL', 'CASH', 'KELTO_BALANCE', 'USD_CASH'] as const;

/**
 * Creates what the demo accounts did in the last month. It uses the same functions as real rides
 * and payments, so that all figures agree.
 */
export function playPast(world: World): void {
  const unit = world.units.get('unidad-mixta');
  if (!unit) return;
  const now = world.clock.now();
  // Early in the day, the last shift is moved to the day before, so that it is always over.
  const today = dayStart(now, now - dayStart(now) > 13 * HOUR_MS ? 0 : 1);
  const at = (daysAgo: number, hour: number) => today - daysAgo * DAY_MS + hour * HOUR_MS;
  const neighbours = addNeighbours(world, at(30, 9));

  // The balances must cover the rides, whatever the first trayecto costs.
  const centsFor = (count: number) => count * Math.max(100, sampleRide().fareUsdCents);
  for (const id of [PASSENGER, ...neighbours]) {
    world.recall(at(29, 18), () => recharge(world, id, centsFor(10)));
  }
  for (const daysAgo of [20, 13, 6]) {
    world.recall(at(daysAgo, 6), () => recharge(world, PASSENGER, centsFor(5)));
  }
  for (let daysAgo = 28; daysAgo > 0; daysAgo -= 1) {
    if (daysAgo % 7 === 0) continue;
    const rides = [...neighbours, PASSENGER].map((passengerId, index): PastRide => {
      const paymentMethod = METHODS[(daysAgo + index) % METHODS.length];
      const driverRating = (daysAgo + index) % 6 === 0 ? 4 : 5;
      return { passengerId, wishes: { paymentMethod }, driverRating };
    });
    playShift(world, unit, at(daysAgo, 7), rides);
    const afternoon = at(daysAgo, 14);
    if (daysAgo === 12) {
      world.recall(afternoon, () => payOut(world, DRIVER, afternoon));
      world.recall(afternoon + TRANSFER_MS, () => finishPayouts(world, DRIVER));
    }
  }

  leaveUnpaid(world, at(3, 16));
  changeMind(world, at(5, 18));
  askForHelp(world, at(9, 10));
  letLapse(world, at(8, 19));
  payOnBoard(world, unit, at(7, 9));
  const kept = reserve(world, unit, at(2, 15), at(2, 17));
  playShift(world, unit, at(2, 17) - 5 * MINUTE_MS, [
    { passengerId: PASSENGER, reservation: kept },
  ]);
  reserve(world, unit, now - HOUR_MS, now + 40 * MINUTE_MS);
  world.recall(at(1, 14), () => payOut(world, DRIVER, at(1, 14)));
  playDebt(world, at(0, 6), neighbours);

  const missing = centsFor(25) - world.ledger.balance(`wallet/${PASSENGER}`);
  world.recall(at(0, 9), () => recharge(world, PASSENGER, missing));
  world.fixes.clear();
}

/**
 * Adds passengers that nobody can sign in to. One was invited and has travelled. Another one was
 * invited, too, but hasn't travelled yet.
 */
function addNeighbours(world: World, createdAt: number): string[] {
  const referredBy = referralCode({ id: PASSENGER });
  const names = ['Rosa M.', 'Luis P.', 'Carmen V.', 'José R.', 'Elena S.'];
  const ids = names.map((name, index) => {
    const key = `vecindad-${index + 1}`;
    const isInvited = index === 0 || index === names.length - 1;
    world.accounts.add(
      newAccount({
        id: `cuenta-${key}`,
        email: `${key}@example.com`,
        name,
        phone: `0424-555020${index + 1}`,
        passwordHash: '',
        isSimulated: true,
        createdAt,
        ...(isInvited && { referredBy }),
      }),
    );
    return `cuenta-${key}`;
  });
  return ids.slice(0, -1);
}

/** A trip whose transfer never came. Its order has expired, and can be renewed. */
function leaveUnpaid(world: World, at: number): void {
  const unit = world.units.get('unidad-mixta');
  const wishes = { paymentMethod: 'PAGO_MOVIL' } as const;
  const rides: PastRide[] = [{ passengerId: PASSENGER, wishes, isUnpaid: true }];
  const [ride] = unit ? playShift(world, unit, at, rides) : [];
  const order = ride && orderOfRide(world, ride);
  if (order) world.recall(order.expiresAt, () => endOrder(world, order, 'EXPIRED'));
}

function changeMind(world: World, at: number): void {
  const wishes = sampleRide({ paymentMethod: 'KELTO_BALANCE' });
  const ride = world.recall(at, () => createRide(world, PASSENGER, wishes));
  world.recall(at + 60_000, () => cancelRide(world, ride, 'Cambio de planes.'));
}

/** A recharge that was ordered and never transferred. */
function letLapse(world: World, at: number): void {
  const wanted = { purpose: 'RECHARGE', accountId: PASSENGER, cents: 1500 } as const;
  const order = world.recall(at, () => createOrder(world, wanted));
  world.recall(order.expiresAt, () => endOrder(world, order, 'EXPIRED'));
}

/** Reserves a ride, which the driver accepts at once. */
function reserve(world: World, unit: Unit, at: number, scheduledAt: number): Reservation {
  const [passenger, driver] = [PASSENGER, DRIVER].map((id) => world.accounts.get(id));
  if (!passenger || !driver) throw new Error('The seeds lost an account');
  const quote = { id: `cotizacion-${scheduledAt}`, wishes: sampleRide() };
  const reservation = world.recall(at, () => {
    const once = { frequency: 'ONCE', occurrenceCount: 1, fallbackAllowed: true } as const;
    const [booked] = book(world, passenger, quote, {
      ...once,
      scheduledAt,
      preference: 'ANY',
    });
    if (!booked) throw new Error('Nothing was booked');
    acceptReservation(world, booked, driver, unit);
    return booked;
  });
  // Marks the reminder that was due in the past as sent.
  takeReminder(world, reservation);
  return reservation;
}

/** A fare that the driver charged on board. */
function payOnBoard(world: World, unit: Unit, at: number): void {
  world.recall(at, () => {
    const charge = raiseCharge(world, { accountId: PASSENGER, unit, cents: 75 });
    confirmCharge(world, charge);
  });
}

function askForHelp(world: World, at: number): void {
  world.recall(at, () => {
    const ticket = openTicket(world, {
      accountId: PASSENGER,
      mode: 'PASSENGER',
      category: 'RECHARGES',
      subject: 'Mi recarga tardó en llegar',
      message: 'Pagué por Pago Móvil y el saldo apareció una hora después. ¿Es normal?',
    });
    const answer = 'Ese día el banco confirmó los pagos con retraso. Tu saldo ya está completo.';
    answerTicket(world, ticket, answer, 'RESOLVED');
    readTicket(world, ticket);
  });
}

/** Private rides that were paid in cash. The driver has the money, and owes Kelto its share. */
function playDebt(world: World, at: number, passengers: readonly string[]): void {
  const unit = world.units.get('unidad-mixta');
  const rides = Array.from({ length: 10 }, (_, index): PastRide => {
    const passengerId = passengers[index % passengers.length] ?? PASSENGER;
    const extraUsdCents = index % 2 === 0 ? 170 : 180;
    const wishes = { exclusive: true, fareUsdCents: 452, extraUsdCents };
    return { passengerId, wishes };
  });
  if (unit) playShift(world, unit, at, rides);
}
