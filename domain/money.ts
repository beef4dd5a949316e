import type { RidePayment, TransferOrder } from './payments';
import type { OfferedPaymentMethod } from './tripPayment';
import type { Iso } from './values';

export interface RechargeOrder extends TransferOrder {
  walletUsd: number;
  automaticDetection: true;
}

export type DebtPaymentOrder = TransferOrder;

/** A passenger's wallet with what belongs to it. The app expects every field. */
export interface AccessWalletSummary {
  wallet: {
    balanceUsd: number;
    balanceBs: number; // what the passenger can spend
    reservedRideUsd: number; // held for rides not yet boarded
    totalWithReservedUsd: number; // `balanceUsd` plus `reservedRideUsd`
    heldTripUsd: number;
    refundedLast30Usd: number;
    freeRides: number; // how many of the next rides paid by balance are free: Kelto pays them
    freeRidesToBook: number; // how many rides would be free if they were reserved now
    exchangeRate: number;
    exchangeRateLabel: string; // 'BCV Bs 36,50'
  };
  payments: { rechargeEnabled: true; automaticDetection: true };
  recharges: { lastOrder: RechargeOrder | null };
  energy: { balance: number; blocked: boolean }; // the balance is in percent; one percent lasts a day
  packages: {
    id: string;
    energy: number;
    badge: string;
    label: string;
    priceUsd: number;
    originalPriceUsd: number;
  }[]; // one of them has the id 'ENERGY_30'
  rechargeBonus: { example: string }; // without a full stop: the screen goes on with its own sentence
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
  /** Oldest first; by day for 7 days, by week for 30, else by month. */
  chart: { label: string; trips: number; spentUsd: number; depositedUsd: number }[];
  paymentBreakdown: {
    method: 'WALLET' | Exclude<OfferedPaymentMethod, 'KELTO_BALANCE'>;
    label: string;
    trips: number;
    spentUsd: number;
  }[];
  history: ActivityEntry[]; // newest first
}

export interface ActivityEntry {
  /** TRIP_EVENT is a ride that ended without a trip. */
  kind: 'TRIP' | 'TRIP_EVENT' | 'PAYMENT_REVIEW' | 'RECHARGE' | 'REFUND' | 'SUPPORT';
  id: string;
  title: string;
  description: string;
  status: string;
  source: 'KELTO';
  createdAt: Iso;
  direction?: 'CREDIT' | 'DEBIT' | 'HOLD';
  amountUsd: number;
  amountVes: number; // 0 when there is nothing to pay or get back
  paymentMethod?: OfferedPaymentMethod | 'FREE_RIDE';
  paymentStatus?: RidePayment['paymentStatus'] | 'DEMO_NO_CHARGE';
  reference?: string;
  unitCode?: string;
  plate?: string;
  distanceKm?: number;
  durationMinutes?: number;
  requestedSeats?: number;
  rating?: number; // which the driver gave the passenger
  requestId?: string;
  ticketId?: string; // of the support case that a tap opens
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
