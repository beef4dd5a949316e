import type { RidePaymentOrder } from '@/domain/rides';
import { codeOf } from '@/domain/tripPayment';

/** What the payment order of a ride says about its mobile transfer. */

export interface RidePaymentProps {
  payment?: RidePaymentOrder | null;
  /** Whether the order is being loaded for the first time. */
  loading?: boolean;
  /** Why the order couldn't be loaded. */
  error?: string;
  /** The ride's own amount, shown until the order has one. */
  fallbackAmountVes?: number | null;
  /** Whether the ride has ended. */
  completed?: boolean;
}

/** The orders of some rides have only a status. */
type Order = Partial<Omit<Extract<RidePaymentOrder, { id: string }>, 'status'>> & {
  status?: string;
};

type OrderStage = 'PAID' | 'REVIEW' | 'EXPIRED' | 'CANCELLED' | 'PAYABLE' | 'UNKNOWN';

/** The amount to show, or 0 if there is none. */
export const shownAmountVes = ({ payment, fallbackAmountVes }: RidePaymentProps): number =>
  Number((payment as Order | null)?.amountVes ?? fallbackAmountVes ?? 0) || 0;

export function readTransferOrder(payment: RidePaymentProps['payment'], error = '', now = 0) {
  const { amountVes, expiresAt, payment: account, ...order }: Order = payment ?? {};
  const isExact = typeof amountVes === 'number' && Number.isFinite(amountVes) && amountVes > 0;
  const rows = [
    { key: 'holder', label: 'Titular', value: account?.holder },
    { key: 'bank', label: 'Banco', value: account?.bankCode },
    { key: 'phone', label: 'Teléfono', value: account?.phone },
    { key: 'document', label: 'CI / RIF', value: account?.document },
  ].flatMap((row) => {
    const value = String(row.value ?? '').trim();
    return value ? [{ ...row, value }] : [];
  });
  const amountText = isExact ? amountVes.toFixed(2).replace('.', ',') : '';
  const status = codeOf(order.status);
  return {
    /** Changes with the order and its data. Then nothing counts as copied any more. */
    identity: [
      order.id ?? order.requestId,
      status,
      amountVes,
      ...rows.map(({ value }) => value),
    ].join('\n'),
    stage: stageOf(),
    /** Whether the order has an amount. The transfer must be for exactly that amount. */
    isExact,
    /** The amount in the format that banks accept. */
    amountText,
    rows,
    /**
     * Everything that a transfer needs, in one text. "" while the bank, the phone or the document
     * is missing.
     */
    allData: ['bank', 'phone', 'document'].every((key) => rows.some((row) => row.key === key))
      ? [...rows.map(({ label, value }) => `${label}: ${value}`), `Monto: ${amountText}`].join('\n')
      : '',
  };

  function stageOf(): OrderStage {
    if (status === 'PAID' || status === 'REVIEW' || status === 'CANCELLED') return status;
    const isOver = status === 'PENDING' && Date.parse(expiresAt ?? '') <= now;
    if (status === 'EXPIRED' || isOver) return 'EXPIRED';
    return status === 'PENDING' && isExact && !error ? 'PAYABLE' : 'UNKNOWN';
  }
}

const DO_NOT_PAY = 'No transfieras a esta orden. Consulta el estado del viaje.';

export const STAGE_TEXTS = {
  REVIEW: {
    title: 'Verificando pago',
    note: 'No repitas el pago mientras lo verificamos.',
    status: 'Verificando pago',
  },
  EXPIRED: { title: 'Orden vencida', note: DO_NOT_PAY, status: 'Orden vencida' },
  CANCELLED: { title: 'Orden cancelada', note: DO_NOT_PAY, status: 'Orden cancelada' },
  PAYABLE: {
    title: 'Datos para pagar',
    note: 'Paga el monto exacto. KELTO confirmará tu pago automáticamente.',
    status: 'Esperando pago',
  },
  UNKNOWN: {
    title: 'Datos para pagar',
    note: 'Esperando los datos de la orden de pago.',
    status: 'Datos por confirmar',
  },
} satisfies Record<Exclude<OrderStage, 'PAID'>, unknown>;

/** Sums up the order for the card that opens the sheet. */
export function transferSummary(props: RidePaymentProps) {
  const { payment, loading = false, error = '', completed = false } = props;
  const status = codeOf(payment?.status);
  if (status === 'PAID') {
    return {
      isPaid: true,
      chip: 'Confirmado',
      title: 'Pago móvil confirmado',
      line: 'Tu viaje ya tiene el pago confirmado.',
      short: 'Pago confirmado',
    };
  }
  if (status === 'REVIEW') {
    return {
      isPaid: false,
      chip: 'Verificando',
      title: 'Estamos validando tu pago',
      line: 'La confirmación llegará automáticamente.',
      short: 'Estamos validando tu pago',
    };
  }
  if (status === 'EXPIRED') {
    const next = completed
      ? 'La orden venció. Toca para pedir otra en Actividad.'
      : 'La orden venció. Al terminar el viaje podrás pedir otra en Actividad.';
    return { isPaid: false, chip: 'Vencida', title: 'Orden vencida', line: next, short: next };
  }
  return {
    isPaid: false,
    chip: loading && !payment ? 'Preparando' : error ? 'Sin datos' : 'Pendiente',
    title: 'Pago móvil pendiente',
    line: error
      ? 'Toca para revisar el estado del pago.'
      : 'Toca para ver los datos y pagar cuando estés listo.',
    short: 'Toca para ver los datos y pagar',
  };
}
