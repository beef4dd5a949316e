import type { RidePayment } from '@/domain/payments';

import { isInBolivars } from '../money';

export type RidePaymentMethod = RidePayment['paymentMethod'];

/** What a new ride can be paid with, in the order in which it is offered. */
export const RIDE_PAYMENT_METHODS = ['KELTO_BALANCE', 'PAGO_MOVIL', 'CASH', 'USD_CASH'] as const;

/** What the phone or another screen has kept, when it still is a method to choose. */
export const rememberedRidePayment = (kept: unknown) =>
  RIDE_PAYMENT_METHODS.find((method) => method === kept) ?? null;

export { lastRidePaymentKey as ridePaymentPreferenceKey } from '@/core/storage/keys';

const isAmount = (value: unknown): value is number =>
  typeof value === 'number' && Number.isFinite(value) && value >= 0;

/** Why this method can't pay the quote, or null. */
export function quickPaymentIssue(
  method: unknown,
  totalUsd?: number | null,
  totalVes?: number | null,
  exchangeRate?: number | null,
  balanceUsd?: number | null,
): string | null {
  const chosen = rememberedRidePayment(method);
  if (!chosen) return 'Selecciona una forma de pago.';
  if (!isAmount(totalUsd)) return 'Espera una cotización válida.';
  if (chosen === 'KELTO_BALANCE' && !(isAmount(balanceUsd) && balanceUsd >= totalUsd)) {
    return 'Saldo KELTO insuficiente o por verificar. Elige otra forma de pago.';
  }
  const hasBolivars = isAmount(totalVes) && isAmount(exchangeRate) && exchangeRate > 0;
  return isInBolivars(chosen) && !hasBolivars ? 'No hay una cotización válida en bolívares.' : null;
}
