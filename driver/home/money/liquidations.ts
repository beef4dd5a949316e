/*
 * Turns the liquidation data of a finance report into what views show: a label and a colour for a
 * status, the liquidation in progress, and the office's days and hours. Each function has a
 * fallback, since most of the report may be missing.
 */
import { C } from '@/core/theme/driverTheme';

import type { FinanceReport, Liquidation } from './finance';

const LABELS: Record<string, string> = {
  PENDING: 'Solicitado',
  IN_REVIEW: 'En revisión',
  APPROVED: 'Aprobado',
  PAID: 'Pagado',
  REJECTED: 'Rechazado',
};
/**
 * PAID and REJECTED are final, so currentLiquidation passes over them and takes the first of the
 * others in the report's order.
 */
const OPEN = ['PENDING', 'IN_REVIEW', 'APPROVED'];

type Status = string | null | undefined;

/**
 * The keys are matched exactly: 'in_review' isn't found and is shown as it came. Only a missing or
 * empty status becomes 'Pendiente'.
 */
export const withdrawalLabel = (status: Status) =>
  status ? (LABELS[status] ?? status) : 'Pendiente';

/** The colour of a status, always with six digits: views append two for a pale background. */
export function withdrawalTone(
  status: Status,
  colors: Pick<typeof C, 'tealDark' | 'green' | 'danger' | 'warning'> = C,
): string {
  if (status === 'APPROVED') return colors.tealDark;
  if (status === 'PAID') return colors.green;
  // PENDING, IN_REVIEW and unknown statuses share the warning colour, so a status that is new here
  // still gets a usable one.
  return status === 'REJECTED' ? colors.danger : colors.warning;
}

/** The liquidation that administration is working on. */
export const currentLiquidation = (
  report: Pick<FinanceReport, 'liquidations'>,
): Liquidation | undefined =>
  report.liquidations?.find(({ status }) => OPEN.includes(String(status)));

/**
 * An empty text in the policy gets the default as well, which ?? would not do.
 */
export const payoutDays = ({ liquidationPolicy }: FinanceReport) =>
  liquidationPolicy?.daysLabel || 'Lunes · Miércoles · Viernes';
export const officeHours = ({ liquidationPolicy }: FinanceReport) =>
  liquidationPolicy?.officeHours || 'Horario de oficina';
