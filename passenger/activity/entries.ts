import type { ActivityEntry } from '@/domain/money';
import { instantOf, MONTHS, scheduleDay, venezuelaClock } from '@/domain/venezuelaTime';

/**
 * Filters and groups the entries of the passenger's history, and decides how their amounts are
 * shown.
 */

const OPEN_PAYMENTS = ['PENDING', 'DUE', 'HELD'];

/** Whether a trip is finished but its money hasn't arrived. */
export const isPendingTrip = ({ kind, status, paymentStatus }: ActivityEntry): boolean =>
  kind === 'TRIP' && status === 'COMPLETED' && OPEN_PAYMENTS.includes(String(paymentStatus));

const FILTERS = {
  ALL: () => true,
  TRIPS: ({ kind, requestId }) =>
    kind === 'TRIP' || kind === 'TRIP_EVENT' || (kind === 'PAYMENT_REVIEW' && Boolean(requestId)),
  RECHARGES: ({ kind }) => kind === 'RECHARGE',
  REFUNDS: ({ kind }) => kind === 'REFUND',
  SUPPORT: ({ kind }) => kind === 'SUPPORT',
  PENDING: isPendingTrip,
  REVIEW: ({ kind }) => kind === 'PAYMENT_REVIEW',
} satisfies Record<string, (entry: ActivityEntry) => boolean>;

export type ActivityFilter = keyof typeof FILTERS;

export const filterActivity = (
  entries: readonly ActivityEntry[],
  filter: ActivityFilter,
): ActivityEntry[] => entries.filter(FILTERS[filter] ?? FILTERS.ALL);

export interface ActivityDayGroup {
  key: string;
  label: string;
  items: ActivityEntry[];
}

/**
 * Groups the entries by day in Venezuela, the newest first. Those without a valid date come last.
 */
export function groupActivity(entries: readonly ActivityEntry[]): ActivityDayGroup[] {
  const groups = new Map<string, ActivityDayGroup>();
  for (const entry of [...entries].sort(byTime)) {
    const key = scheduleDay(entry.createdAt) || 'unknown';
    const group = groups.get(key) ?? { key, label: dayLabel(entry.createdAt), items: [] };
    groups.set(key, group);
    group.items.push(entry);
  }
  return [...groups.values()];
}

const momentOf = ({ createdAt }: ActivityEntry) => {
  const instant = instantOf(createdAt);
  return Number.isNaN(instant) ? -Infinity : instant;
};
const byTime = (a: ActivityEntry, b: ActivityEntry) => {
  const [first, second] = [momentOf(a), momentOf(b)];
  return first === second ? 0 : second - first;
};

function dayLabel(createdAt: string): string {
  const clock = venezuelaClock(instantOf(createdAt));
  return Number.isNaN(clock.getTime())
    ? 'Fecha no disponible'
    : `${clock.getUTCDate()} de ${MONTHS[clock.getUTCMonth()]} de ${clock.getUTCFullYear()}`;
}

/** The first `count` entries, in their groups. */
export function firstOf(groups: readonly ActivityDayGroup[], count: number): ActivityDayGroup[] {
  let left = count;
  return groups.flatMap((group) => {
    const items = group.items.slice(0, left);
    left -= items.length;
    return items.length > 0 ? [{ ...group, items }] : [];
  });
}

const isAmount = (value: unknown) =>
  typeof value === 'number' && Number.isFinite(value) && value > 0;

/** How an entry's amount is shown. Money under review counts neither as received nor as spent. */
export function activityAmount(entry: ActivityEntry) {
  const { kind, direction, status, amountUsd, amountVes } = entry;
  const review = kind === 'PAYMENT_REVIEW' || direction === 'HOLD' || status === 'REVIEW';
  const credit = !review && direction === 'CREDIT';
  const debit = !review && direction === 'DEBIT';
  return {
    review,
    credit,
    debit,
    prefix: credit ? '+' : debit ? '−' : '',
    hasUsd: isAmount(amountUsd),
    hasVes: isAmount(amountVes),
  };
}
