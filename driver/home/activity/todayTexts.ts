import type { FinanceReport } from '@/driver/home/money/finance';
import { usdText } from '@/driver/kit/formats';

/** What the day has brought so far. With `marksUnknown` a figure that hasn't come is "—", not 0. */
export function todayTexts(finance: FinanceReport | null | undefined, marksUnknown: boolean) {
  const trips = finance?.passages?.today;
  return {
    trips: String(trips ?? (marksUnknown ? '—' : 0)),
    earned: finance || !marksUnknown ? usdText(finance?.earnings.todayUsd) : '—',
  };
}
