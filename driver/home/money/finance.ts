import type { DriverFinance } from '@/domain/finance';

type Loose<T> = T extends (infer Row)[]
  ? Loose<Row>[]
  : T extends object
    ? { [Key in keyof T]?: Loose<T[Key]> }
    : T;

/** The finance report, in which anything may be missing except what the home needs. */
export type FinanceReport = Loose<DriverFinance> &
  Pick<DriverFinance, 'availableForLiquidationUsd' | 'earnings'>;

export type Movement = NonNullable<FinanceReport['movements']>[number];
export type Settlement = Extract<Movement, { type?: 'KELTO_RIDE_SETTLEMENT' }>;
export type Liquidation = NonNullable<FinanceReport['liquidations']>[number];
export type Commission = NonNullable<FinanceReport['commission']>;

export const isSettlement = (movement: Movement): movement is Settlement =>
  movement.type === 'KELTO_RIDE_SETTLEMENT';

/** What the driver owes, in dollars. Never negative. */
export const debtOf = (report: Pick<FinanceReport, 'amountDueToKeltoUsd'> | null) =>
  Math.max(0, Number(report?.amountDueToKeltoUsd) || 0);
