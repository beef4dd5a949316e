import type { FinanceReport } from '@/driver/home/money/finance';
import { usdText } from '@/driver/kit/formats';

/** Today's trips and earnings. With `marksUnknown`, a missing figure is "—" instead of 0. */
export function todayTexts(finance: FinanceReport | null | undefined, marksUnknown: boolean) {
  const trips = finance?.passages?.today;
  return {
    trips: String(trips ?? (marksUnknown ? '—' : 0)),
    earned: finance || !marksUnknown ? usdText(finance?.earnings.todayUsd) : '—',
  };
}
