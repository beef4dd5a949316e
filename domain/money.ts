import type { RidePayment, TransferOrder } from './payments';
import type { OfferedPaymentMethod } from './tripPayment';
import type { Iso } from './values';

export interface RechargeOrder extends TransferOrder {
  walletUsd: number;
  automaticDetection: true;
}

export type DebtPaymentOrder = TransferOrder;

/** Whole, always. */
export interface AccessWalletSummary {
  wallet: {
    balanceUsd: number;
    balanceBs: number; // free to spend
    reservedRideUsd: number; // held for rides not yet boarded
    totalWithReservedUsd: number; // both
    heldTripUsd: number;
    refundedLast30Usd: number;
    freeRides: number; // so many of the next rides by balance are Kelto's to pay
    freeRidesToBook: number; // the same of those that are booked now
    exchangeRate: number;
    exchangeRateLabel: string; // 'BCV Bs 36,50'
  };
  payments: { rechargeEnabled: true; automaticDetection: true };
  recharges: { lastOrder: RechargeOrder | null };
  energy: { balance: number; blocked: boolean }; // percent; 1 is a day
  packages: {
    id: string;
    energy: number;
    badge: string;
    label: string;
    priceUsd: number;
    originalPriceUsd: number;
  }[]; // one is 'ENERGY_30'
  rechargeBonus: { example: string }; // without full stop
  farePolicy: { passengerFeePercent: 10 };
  pendingFare: { count: number; amountUsd: number };
}

export interface WalletMovement {
  id: string;
  kind: 'DEPOSIT' | 'TRIP' | 'FARE' | 'REFUND';
  status:
    | 'PENDING'
    | 'REVIEW'
    | 'HELD'
    | 'PAID'
    | 'CONFIRMED'
    | 'REFUNDED'
    | 'REJECTED'
    | 'EXPIRED'
    | 'CANCELLED';
  direction: 'CREDIT' | 'DEBIT';
  title: string;
  description?: string;
  reference?: string;
  bank?: string;
  amountUsd: number;
  amountVes: number; // never negative
  createdAt: Iso;
  completedAt?: Iso;
}

export interface ActivityDashboard {
  currentHistoryVersion: 2;
  incompleteSources: [];
  summary: {
    totalSpentUsd: number;
    totalSpentVes: number;
    trips: number;
    averageFareUsd: number;
    kilometers: number;
    pendingPaymentCount: number;
    paymentReviewCount: number;
    cancelledTrips: number;
    totalDepositedUsd: number;
    totalRefundedUsd: number;
    openSupportCases: number;
  };
  chart: { label: string; trips: number; spentUsd: number; depositedUsd: number }[]; // oldest first: days (7), weeks (30), months
  paymentBreakdown: {
    method: 'WALLET' | Exclude<OfferedPaymentMethod, 'KELTO_BALANCE'>;
    label: string;
    trips: number;
    spentUsd: number;
  }[];
  history: ActivityEntry[]; // newest first
}

export interface ActivityEntry {
  kind: 'TRIP' | 'TRIP_EVENT' | 'PAYMENT_REVIEW' | 'RECHARGE' | 'REFUND' | 'SUPPORT'; // TRIP_EVENT: a ride that didn't complete
  id: string;
  title: string;
  description: string;
  status: string;
  source: 'KELTO';
  createdAt: Iso;
  direction?: 'CREDIT' | 'DEBIT' | 'HOLD';
  amountUsd: number;
  amountVes: number; // 0: nothing moved
  paymentMethod?: OfferedPaymentMethod | 'FREE_RIDE';
  paymentStatus?: RidePayment['paymentStatus'] | 'DEMO_NO_CHARGE';
  reference?: string;
  unitCode?: string;
  plate?: string;
  distanceKm?: number;
  durationMinutes?: number;
  requestedSeats?: number;
  rating?: number; // rating: received from the driver
  requestId?: string;
  ticketId?: string; // what a tap opens
}

export interface FareCharge {
  id: string;
  status: 'PENDING' | 'CONFIRMED' | 'REJECTED' | 'EXPIRED';
  baseAmountVes: number;
  feeAmountVes: number;
  totalAmountVes: number;
  totalUsd: number;
  totalUsdCents: number;
  exchangeRate: number;
  expiresAt: Iso;
  fare: { label: string };
  route: { code: string; name: string };
  unit: { id: string; code: string; plate: string };
  driverName: string;
}

export interface FareChargePreview {
  canConfirm: boolean;
  balanceAvailableUsd: number;
  missingUsd: number;
}
