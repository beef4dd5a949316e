import type { Iso } from './values';

/** Part of rides, journey passengers, offers and unpaid trips. */
export interface RidePayment {
  paymentMethod: 'KELTO_BALANCE' | 'PAGO_MOVIL' | 'CASH' | 'USD_CASH' | 'USDT'; // USDT: simulated passengers only
  paymentStatus: 'PENDING' | 'DUE' | 'HELD' | 'REVIEW' | 'PAID' | 'REFUNDED' | 'CANCELLED';
  paymentConfirmedAt: Iso | null; // when it became PAID
  fareUsdCents: number;
  directExtraUsdCents: number; // corridorUsd and directExtraUsd of the quote; the total is their sum
  fareUsd: number; // the total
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
  id: string; // of the ride
  passengerName: string;
  completedAt: Iso;
  orderStatus: TransferOrder['status'] | null; // REVIEW: under review
  report?: { id: string }; // of the support ticket
}
