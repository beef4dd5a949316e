import { displayedNumber } from '@/core/tools/rows';
import type { IconName } from '@/core/ui/Icon';
import { codeOf, type OfferedPaymentMethod } from '@/domain/tripPayment';
import { venezuelanNumber } from '@/domain/venezuelanNumber';
import { clockDate, clockTime, instantOf, venezuelaClock } from '@/domain/venezuelaTime';

/** Writes amounts, times and the service's codes for the activity screens. */

const numberOf = (value: unknown) => displayedNumber(value) ?? 0;

export const money = (value: unknown): string => venezuelanNumber(numberOf(value), 2);

/** With one decimal at most. */
export const number = (value: unknown): string =>
  venezuelanNumber(numberOf(value), 1).replace(/,0$/, '');

/** A short amount for the narrow columns of the chart. */
export function shortMoney(value: number): string {
  if (value >= 1000) return `${(value / 1000).toFixed(1)}k`;
  return value.toFixed(value < 10 ? 1 : 0);
}

const clockOf = (value: string): Date | null => {
  const clock = venezuelaClock(instantOf(value));
  return Number.isNaN(clock.getTime()) ? null : clock;
};

export function dateTimeLabel(value: string): string {
  const clock = clockOf(value);
  return clock ? clockTime(clock) : '—';
}

export function fullDateLabel(value: string): string {
  const clock = clockOf(value);
  // "5 ene. 2026, 2:30 p. m."
  return clock ? clockDate(clock).replace(/(^|, )0/g, '$1') : 'No disponible';
}

const STATUSES = new Map([
  ['SEARCHING', 'Buscando'],
  ['MATCHED', 'Asignado'],
  ['PICKED_UP', 'En curso'],
  ['COMPLETED', 'Completado'],
  ['CANCELLED', 'Cancelado'],
  ['EXPIRED', 'Vencido'],
  ['NO_SHOW', 'No abordado'],
  ['PAID', 'Pagado'],
  ['OPEN', 'Abierto'],
  ['IN_PROGRESS', 'En revisión'],
  ['IN_REVIEW', 'En revisión'],
  ['REVIEW', 'En revisión'],
  ['PENDING', 'Pendiente'],
  ['WAITING_CLIENT', 'Esperando tu respuesta'],
  ['RESOLVED', 'Resuelto'],
  ['CLOSED', 'Cerrado'],
]);

export function statusLabel(value: unknown, kind: string): string {
  const status = codeOf(value);
  if (kind === 'PAYMENT_REVIEW') return 'En revisión';
  if (kind === 'RECHARGE' && status === 'PAID') return 'Acreditada';
  if (kind === 'REFUND') return status === 'REVIEW' ? 'Revisión' : 'Devuelto';
  return STATUSES.get(status) ?? (status.replaceAll('_', ' ') || 'Registrado');
}

const METHODS: Record<OfferedPaymentMethod | 'WALLET' | 'FREE_RIDE' | 'LEGACY', string> = {
  WALLET: 'Saldo Kelto',
  KELTO_BALANCE: 'Saldo Kelto',
  PAGO_MOVIL: 'Pago Móvil',
  CASH: 'Efectivo en bolívares',
  USD_CASH: 'Efectivo en dólares',
  FREE_RIDE: 'Viaje gratis',
  LEGACY: 'Registro anterior',
};

export const paymentLabel = (method: string): string =>
  METHODS[codeOf(method) as keyof typeof METHODS] ?? method;

const PAYMENTS = new Map([
  ['PAID', 'Pagado'],
  ['PENDING', 'Pago pendiente'],
  ['DUE', 'Pago pendiente'],
  ['HELD', 'Saldo reservado'],
  ['REFUNDED', 'Devuelto'],
  ['REFUND_REVIEW', 'En revisión'],
  ['CANCELLED', 'Cancelado'],
  ['DEMO_NO_CHARGE', 'Prueba · Sin cobro'],
]);

export const paymentStatusLabel = (status: string): string =>
  PAYMENTS.get(status) ?? 'Estado por confirmar';

const TRIP = { icon: 'car-sport-outline', ink: 'navy', tile: 'infoSoft' } as const;

const VISUALS = new Map<string, { icon: IconName; ink: Ink; tile: Tile }>([
  [
    'RECHARGE',
    { icon: 'arrow-down-circle-outline', ink: 'timelineApproaching', tile: 'successSoft' },
  ],
  ['REFUND', { icon: 'return-down-back-outline', ink: 'timelineApproaching', tile: 'successSoft' }],
  ['SUPPORT', { icon: 'help-buoy-outline', ink: 'tealDark', tile: 'sky' }],
  ['PAYMENT_REVIEW', { icon: 'time-outline', ink: 'warning', tile: 'warningSoft' }],
  ['TRIP_EVENT', { icon: 'close-circle-outline', ink: 'muted', tile: 'surfaceAlt' }],
]);

type Ink = 'timelineApproaching' | 'tealDark' | 'warning' | 'muted' | 'navy';
type Tile = 'successSoft' | 'sky' | 'warningSoft' | 'surfaceAlt' | 'infoSoft';

/** An entry's icon, and the names of its colours in the theme. */
export const activityVisual = (kind: string) => VISUALS.get(kind) ?? TRIP;

export const EMPTY_TEXTS = {
  ALL: [
    'Todavía no hay movimientos',
    'Cuando viajes, pagues o recargues tu cuenta, verás el historial aquí.',
  ],
  TRIPS: [
    'Sin viajes en este período',
    'Los viajes completados, cancelados o vencidos aparecerán aquí.',
  ],
  RECHARGES: ['Sin recargas', 'Tus recargas confirmadas aparecerán aquí.'],
  REFUNDS: ['Sin devoluciones', 'Cuando una cancelación genere devolución, aparecerá aquí.'],
  SUPPORT: [
    'Sin casos de soporte',
    'Cuando abras una solicitud de ayuda podrás seguirla desde Actividad.',
  ],
  PENDING: ['Sin viajes por pagar', 'No tienes viajes con pagos pendientes en este período.'],
  REVIEW: ['Todo está en orden', 'No tienes pagos pendientes de revisión en este período.'],
} as const;
