import { displayedNumber } from '@/core/tools/rows';
import type { IconName } from '@/core/ui/Icon';
import type { WalletMovement } from '@/domain/money';
import { codeOf } from '@/domain/tripPayment';

import { money } from './money';

/** The filters of the service's list of movements. */
export const walletFilters = [
  { key: 'ALL', label: 'Todos' },
  { key: 'DEPOSIT', label: 'Recargas' },
  { key: 'TRIP', label: 'Viajes' },
  { key: 'REFUND', label: 'Devoluciones' },
  { key: 'FARE', label: 'Pasajes' },
] as const;

export type WalletFilter = (typeof walletFilters)[number]['key'];

type Standing = 'confirmed' | 'pending' | 'cancelled';

const STATUSES = new Map<string, [label: string, standing: Standing]>([
  ['PAID', ['Acreditada', 'confirmed']],
  ['CONFIRMED', ['Confirmado', 'confirmed']],
  ['REFUNDED', ['Devuelto', 'confirmed']],
  ['HELD', ['Reservado · pendiente de abordaje', 'pending']],
  ['REVIEW', ['En revisión', 'pending']],
  ['PENDING', ['Pendiente', 'pending']],
  ['PROCESSING', ['Procesando', 'pending']],
  ['WAITING', ['En espera', 'pending']],
  ['CANCELLED', ['Cancelada', 'cancelled']],
  ['CANCELED', ['Cancelada', 'cancelled']],
  ['EXPIRED', ['Vencida', 'cancelled']],
  ['REJECTED', ['Rechazada', 'cancelled']],
  ['FAILED', ['Fallida', 'cancelled']],
  ['VOID', ['Anulada', 'cancelled']],
]);

const DIRECTIONS = new Map<string, string>([
  ['DEPOSIT', 'CREDIT'],
  ['REFUND', 'CREDIT'],
  ['TRIP', 'DEBIT'],
  ['FARE', 'DEBIT'],
]);

const ICONS = new Map<string, IconName>([
  ['DEPOSIT', 'add-circle-outline'],
  ['REFUND', 'return-down-back-outline'],
  ['TRIP', 'car-sport-outline'],
  ['FARE', 'car-sport-outline'],
]);

/** How a movement is shown. The amount has a sign only once the money has moved. */
export function movementDisplay(movement: Partial<WalletMovement>) {
  const status = codeOf(movement.status);
  const kind = movement.kind ?? '';
  const [label, standing] = STATUSES.get(status) ?? ['Sin confirmar', null];
  const confirmed = standing === 'confirmed';
  const pending = standing === 'pending';
  const cancelled = standing === 'cancelled';
  const direction = codeOf(movement.direction) || DIRECTIONS.get(kind);
  const credit = confirmed && direction === 'CREDIT';
  const debit = confirmed && direction === 'DEBIT';
  const usd = displayedNumber(movement.amountUsd);
  const amount = money(usd && Math.abs(usd));
  const sign = credit ? '+' : debit ? '−' : '';
  return {
    confirmed,
    pending,
    cancelled,
    credit,
    debit,
    label: status === 'PAID' && kind === 'TRIP' ? 'Pagado' : label,
    amount: amount === '—' ? amount : sign + amount,
    icon: iconOf(),
  };

  function iconOf(): IconName {
    if (cancelled) return 'close-circle-outline';
    if (pending) return 'time-outline';
    return ICONS.get(kind) ?? 'swap-horizontal-outline';
  }
}
