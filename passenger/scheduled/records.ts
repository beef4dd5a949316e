import { displayedNumber, identifiedRows } from '@/core/tools/rows';
import { messageOf } from '@/core/tools/useAction';
import type { AccessWalletSummary } from '@/domain/money';
import type { FavoriteDriver } from '@/domain/passengers';
import type { PassengerReservation, ScheduledQuote } from '@/domain/reservations';
import type { ScheduleLimits } from '@/domain/schedule';
import type { SessionUser } from '@/domain/session';

/** Reads the answers about reservations with care: a screen books only by rules it understands. */

/** The rules of a city. */
export interface BookingRules extends ScheduleLimits {
  enabled: boolean;
  balancePayment?: boolean;
  daily?: boolean;
  weekly?: boolean;
  monthly?: boolean;
  /** Whether another driver may take over. */
  fallback?: boolean;
  maxDays: number;
  maxSeats: number;
}

type Offered = Extract<ScheduledQuote, { available: true }>;

/** The answer to "what would it cost?"; each field may be missing. */
export type Preview = Partial<Omit<Offered, 'available' | 'fare'>> & {
  available?: boolean;
  message?: string;
  fare?: Partial<Omit<Offered['fare'], 'breakdownKnown'>> & { breakdownKnown?: boolean };
};

export const cityOf = (user: SessionUser | null | undefined): string =>
  String(user?.city || user?.clientProfile?.city || 'Maturín');

const isWithin = (value: unknown, most: number) =>
  Number.isInteger(value) && Number(value) >= 1 && Number(value) <= most;

export function rulesIn(answer: unknown): BookingRules {
  const rules = answer as BookingRules | null;
  const isSound =
    typeof rules?.enabled === 'boolean' &&
    isWithin(rules.maxDays, 30) &&
    isWithin(rules.maxSeats, 4);
  if (!isSound) throw new Error('Configuración de reservas incompatible');
  return rules;
}

export const isBookingOpen = (rules: BookingRules | null): rules is BookingRules =>
  rules?.enabled === true && rules.balancePayment === true;

export function reservationsIn(answer: unknown): PassengerReservation[] {
  if (!Array.isArray(answer)) throw new Error('Respuesta de reservas inválida');
  return identifiedRows<PassengerReservation>(answer).filter(
    ({ fare }) => fare && Number.isFinite(Number(fare.totalUsd)),
  );
}

/** "$7.50", even if the service sends 7.5 as a string. */
export const priceText = (usd: unknown) => `$${(Number(usd) || 0).toFixed(2)}`;

export const centsText = (cents: number) => `$${(cents / 100).toFixed(2)}`;

/** In whole cents. Anything that isn't an amount is an error, and never an empty balance. */
export function balanceIn(summary: AccessWalletSummary | null | undefined): number {
  const balance = displayedNumber(summary?.wallet?.balanceUsd);
  if (balance === null || balance < 0) throw new Error('No se pudo verificar tu saldo KELTO.');
  return Math.round(balance * 100);
}

/** How many of the rides that are booked now are paid by Kelto. */
export const freeRidesIn = (summary: AccessWalletSummary | null | undefined): number =>
  Math.max(0, displayedNumber(summary?.wallet?.freeRidesToBook) ?? 0);

export const validFare = (fare: Preview['fare']): boolean =>
  [fare?.totalUsd, fare?.corridorUsd, fare?.pickupExtraUsd, fare?.dropoffExtraUsd].every(
    (part) => (displayedNumber(part) ?? -1) >= 0,
  );

/** What is known for the agenda, and what couldn't be loaded. */
export interface Desk {
  rides: PassengerReservation[];
  listError: string;
  favorites: FavoriteDriver[];
  /** Null if the last try couldn't load them. Nothing can be booked then. */
  rules: BookingRules | null;
  /** The last rules that could be loaded. They keep the wizard open after a failure. */
  lastRules: BookingRules | null;
  notice: string;
}

type Outcome = PromiseSettledResult<unknown>;

/**
 * Keeps old reservations after a failure, but not old drivers and rules: a booking with those could
 * be refused.
 */
export function deskOf([list, drivers, config]: [Outcome, Outcome, Outcome], last?: Desk): Desk {
  const rides = attempt(() => reservationsIn(valueOf(list)));
  const rules = attempt(() => rulesIn(valueOf(config)));
  const hasDrivers = drivers.status === 'fulfilled' && Array.isArray(drivers.value);
  const favorites = hasDrivers ? identifiedRows<FavoriteDriver>(drivers.value) : [];
  const missing = hasDrivers
    ? ''
    : 'No se pudieron cargar favoritos. Puedes reservar con cualquier conductor.';
  return {
    rides: rides.value ?? last?.rides ?? [],
    listError: rides.value ? '' : messageOf(rides.failure, 'Intenta nuevamente.'),
    favorites: favorites.filter(({ approved }) => approved === true),
    rules: rules.value ?? null,
    lastRules: rules.value ?? last?.lastRules ?? null,
    notice: rules.value
      ? missing
      : messageOf(rules.failure, 'No se pudo consultar la configuración de reservas'),
  };
}

function valueOf(outcome: Outcome): unknown {
  if (outcome.status === 'rejected') throw outcome.reason;
  return outcome.value;
}

function attempt<Value>(read: () => Value): { value?: Value; failure?: unknown } {
  try {
    return { value: read() };
  } catch (failure) {
    return { failure };
  }
}
