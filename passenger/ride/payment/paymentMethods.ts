import { isInBolivars, OFFERED_PAYMENT_METHODS } from '@/domain/tripPayment';

/**
 * The payment method that the phone has stored or another screen has passed, if it can still be
 * chosen. Otherwise null.
 */
export const rememberedRidePayment = (kept: unknown) =>
  OFFERED_PAYMENT_METHODS.find((method) => method === kept) ?? null;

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
