import type { Iso } from './values';

/** How a ride is paid: a part of rides, journey passengers, offers and unpaid trips. */
export interface RidePayment {
  /** Nobody can choose USDT; the app only displays it. */
  paymentMethod: 'KELTO_BALANCE' | 'PAGO_MOVIL' | 'CASH' | 'USD_CASH' | 'USDT';
  /** The service never sets REFUND_REVIEW; the app only displays it. */
  paymentStatus:
    | 'PENDING'
    | 'DUE'
    | 'HELD'
    | 'REVIEW'
    | 'PAID'
    | 'REFUNDED'
    | 'REFUND_REVIEW'
    | 'CANCELLED';
  paymentConfirmedAt: Iso | null; // when it became PAID
  fareUsdCents: number;
  directExtraUsdCents: number; // the price of the detours; `fareUsdCents` is without it
  fareUsd: number; // with the price of the detours
  paymentAmountVes: number;
  paymentExchangeRate: number;
}

export interface TransferOrder {
  id: string;
  code: string;
  status: 'PENDING' | 'REVIEW' | 'PAID' | 'EXPIRED' | 'CANCELLED';
  amountUsd: number;
  amountVes: number;
  expiresAt: Iso;
  payment: { bankCode: string; phone: string; document: string; holder: string; country: string };
}

export interface RidePaymentIncident extends RidePayment {
  id: string; // the ride's
  passengerName: string;
  completedAt: Iso;
  orderStatus: TransferOrder['status'] | null; // null while no transfer was asked for
  report?: { id: string }; // the support case about this payment
}
