import { serviceNow } from '@/core/api/serviceTime';
import type { JourneyPassenger } from '@/domain/journeys';
import type { RidePayment } from '@/domain/payments';
import type { StopChangeProposal } from '@/domain/rides';
import { isSurchargeDue } from '@/domain/stopChangeTexts';
import { isKeltoPaymentSettled, wayToPay } from '@/domain/tripPayment';

/** The payment of a ride. A change of its drop-off can add a surcharge. */
export type JourneyPayment = Partial<RidePayment> & { stopChange?: StopChangeProposal | null };

/** A journey's passenger with the payment of the ride, as the driver's screens list them. */
export type SeatedPassenger = JourneyPayment & {
  requestId?: string;
  status?: JourneyPassenger['status'];
  seats?: number;
};

const MOST_SEATS = 6;
const NEWS_MS = 90_000;
const CLOCK_TOLERANCE_MS = 5000;

export const activePassenger = ({ status }: Pick<SeatedPassenger, 'status'>) =>
  status === 'BOARDED' || status === 'ASSIGNED';

/** Whether this is a payment that the service confirms and the app announces. */
export const electronic = ({ paymentMethod }: Pick<SeatedPassenger, 'paymentMethod'>) => {
  const way = wayToPay(paymentMethod);
  return way?.collector === 'KELTO' && way.currency !== 'USDT';
};

/** The surcharge for another drop-off, while the driver still has to collect it. */
export const surchargeOf = ({ stopChange }: JourneyPayment) =>
  stopChange && isSurchargeDue(stopChange) ? stopChange.surcharge : undefined;

/** Whether nothing is left to collect. */
export const paid = (payment: JourneyPayment) =>
  isKeltoPaymentSettled(payment.paymentStatus) && !surchargeOf(payment);

/**
 * The passenger on each seat: first those aboard, then those still to be picked up, and null for
 * free seats.
 */
export function seatPassengers<Any extends SeatedPassenger>(
  passengers: readonly Any[],
  capacity: unknown,
): (Any | null)[] {
  const size = Math.min(MOST_SEATS, Math.max(0, Math.trunc(Number(capacity) || 0)));
  const seated = ['BOARDED', 'ASSIGNED'].flatMap((status) =>
    passengers.filter((passenger) => passenger.status === status),
  );
  const taken = seated.flatMap((passenger) => {
    const seats = Math.trunc(Number(passenger.seats) || 1);
    return Array<Any>(Math.min(size, Math.max(1, seats))).fill(passenger);
  });
  return Array.from({ length: size }, (_, seat) => taken[seat] ?? null);
}

/**
 * The passengers whose electronic payment has just arrived. `previous` holds the payment status of
 * each request at the last refresh. For a request that isn't in it, only a recent payment counts.
 */
export function newElectronicPayments<Any extends SeatedPassenger>(
  previous: ReadonlyMap<string, string>,
  passengers: readonly Any[],
  now = serviceNow(),
): Any[] {
  return passengers.filter((passenger) => {
    const { requestId, paymentConfirmedAt } = passenger;
    if (!requestId || !electronic(passenger) || !paid(passenger) || !activePassenger(passenger)) {
      return false;
    }
    const before = previous.get(requestId);
    if (before !== undefined) return before !== 'PAID';
    const age = now - Date.parse(paymentConfirmedAt ?? '');
    return age >= -CLOCK_TOLERANCE_MS && age < NEWS_MS;
  });
}

/**
 * Adds to a name how many people come. The driver waits for all of them, since boarding can't be
 * undone.
 */
export const withRiders = (name: string, riders: number) =>
  riders > 1 ? `${name} (${riders} personas)` : name;

interface Named {
  id: string;
  passengerName: string;
}

const wordsOf = ({ passengerName }: Named) =>
  passengerName.replace(/[()]/g, '').trim().split(/\s+/);
const lowered = (word: string) => word.toLowerCase();
/** As in "María de los Ángeles". */
const PARTICLES = /^(de|del|la|las|los|y)$/i;

/**
 * What a passenger is called where there is little room: the first name. If another of these
 * passengers has the same one, the first word follows that tells them apart.
 */
export function shortNameOf(passenger: Named, passengers: readonly Named[]): string {
  const [first = '', ...more] = wordsOf(passenger);
  const namesakes = passengers
    .filter(({ id }) => id !== passenger.id)
    .map((other) => wordsOf(other).map(lowered))
    .filter(([name]) => name === lowered(first));
  if (namesakes.length === 0) return first;
  const isOwn = (word: string) =>
    !namesakes.flat().includes(lowered(word)) && !PARTICLES.test(word);
  const sign = more.find(isOwn) ?? more.at(-1);
  return `${first} ${sign ?? ''}`.trim();
}

/**
 * The initials of a name, without the addition in brackets that tells two people with the same name
 * apart.
 */
export const initials = (name: unknown) =>
  String(name ?? '')
    .replace(/\(.*/s, '')
    .trim()
    .split(/\s+/)
    .slice(0, 2)
    .map((word) => Array.from(word)[0] ?? '')
    .join('')
    .toUpperCase() || 'P';
