import type { PaymentMethod } from './tripPayment';
import type { Iso } from './values';

/** The driver's app refuses a report without `availableForLiquidationUsd` or `earnings`. */
export interface DriverFinance {
  availableForLiquidationUsd: number;
  availableForLiquidationVes: number;
  walletPositionUsd: number; // a debt while it is below 0
  pendingLiquidationUsd: number;
  totalPaidUsd: number;
  amountDueToKeltoUsd: number;
  amountDueToKeltoVes: number; // the debt, never negative
  exchangeRate: number;
  averageFareUsd: number;
  reportGeneratedAt: Iso;
  /** What the driver keeps. A week is the last 7 days, a month the last 30. */
  earnings: { todayUsd: number; weekUsd: number; monthUsd: number; lifetimeUsd: number };
  earningsBreakdown: Record<
    'today' | 'week' | 'month',
    {
      netUsd: number;
      rides: number;
      grossUsd: number;
      commissionUsd: number;
      directGrossUsd: number;
      directNetUsd: number;
      platformNetUsd: number;
      otherNetUsd: number;
    }
  >;
  passages: { today: number; month: number };
  commission: {
    percent: number;
    minimumPercent: 10;
    label: string;
    levelKey: string;
    score: number;
    completedTrips: number;
    nextTier?: {
      key: string;
      label: string;
      commissionPercent: number;
      minTrips: number;
      minScore: number;
      debtLimitUsd: number;
    };
  };
  financialPolicy: {
    limitUsd: number;
    remainingCreditUsd: number;
    projectedBalanceUsd: number;
    committedCommissionUsd: number;
    warning: boolean;
    suspended: boolean;
    receivingBlocked: boolean;
  }; // `warning` is also true whenever `suspended` or `receivingBlocked` is
  liquidationPolicy: {
    daysLabel: 'Lunes · Miércoles · Viernes';
    officeHours: 'Horario de oficina';
  };
  movements: FinanceMovement[]; // newest first, at most 20
  liquidations: {
    id: string;
    status: 'PENDING' | 'IN_REVIEW' | 'APPROVED' | 'PAID' | 'REJECTED';
    amountUsd: number;
    amountVes: number;
    createdAt: Iso;
    updatedAt: Iso;
    paidAt?: Iso;
    paymentReference?: string;
    rejectionReason?: string;
  }[]; // newest first
  payout: {
    complete: boolean;
    bankCode: string;
    phone: string;
    holderName: string;
    documentId: string;
  };
}

export type FinanceMovement = {
  id: string;
  requestId: string | null;
  createdAt: Iso;
  description: string;
  amountUsd: number;
} & (
  | {
      type: 'KELTO_RIDE_SETTLEMENT'; // its `amountUsd` is net
      collectionChannel: 'DRIVER' | 'PLATFORM';
      walletImpactUsd: number; // negative when the driver owes it to Kelto
      grossUsd: number;
      commissionUsd: number;
      commissionPercent: number;
      paymentMethod: 'WALLET' | Exclude<PaymentMethod, 'KELTO_BALANCE'>; // KELTO_BALANCE is called WALLET here
      originLabel: string;
      destinationLabel: string;
      timeSurcharge?: { kind: 'NIGHT' | 'HOLIDAY'; percent: number };
    }
  | { type: 'FARE_EARNING' | 'DEBT_PAYMENT' | 'LIQUIDATION' }
);
