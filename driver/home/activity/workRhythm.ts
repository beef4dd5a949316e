import type { DriverActivity } from '@/domain/drivers';

/** The activity report, in which anything may be missing. Missing figures count as 0. */
export type ActivityReport = Partial<Omit<DriverActivity, 'periodDays' | 'keltoMotion'>> & {
  periodDays?: number;
  keltoMotion?: Partial<DriverActivity['keltoMotion']>;
};

export interface WorkDay {
  date: string;
  label: string;
  minutes: number;
  /** The day's minutes as a share of the longest day's, from 0 to 1. */
  share: number;
}

export interface Rhythm {
  /** Oldest first. */
  days: WorkDay[];
  totalMinutes: number;
  activeDays: number;
  /** The first of the longest days. */
  best?: WorkDay;
  averageMinutes: number;
}

export function rhythmOf({ weekly = [] }: ActivityReport): Rhythm {
  const minutesOf = (day: { minutes?: number }) => Number(day.minutes) || 0;
  const longest = Math.max(1, ...weekly.map(minutesOf));
  const days = weekly.map((day) => ({
    ...day,
    minutes: minutesOf(day),
    share: minutesOf(day) / longest,
  }));
  const totalMinutes = days.reduce((total, { minutes }) => total + minutes, 0);
  const activeDays = days.filter(({ minutes }) => minutes > 0).length;
  return {
    days,
    totalMinutes,
    activeDays,
    best: days.reduce<WorkDay | undefined>(
      (best, day) => (best && best.minutes >= day.minutes ? best : day),
      undefined,
    ),
    averageMinutes: activeDays ? Math.round(totalMinutes / activeDays) : 0,
  };
}

/**
 * The height of a day's bar, as a share. A day with work gets at least `worked`, so that it stays
 * visible next to a long one.
 */
export const barShare = ({ minutes, share }: WorkDay, worked: number, idle = 0) =>
  Math.max(share, minutes > 0 ? worked : idle);

export function averageWorkdayMinutes(report: ActivityReport): number {
  const { averageMinutes, activeMinutes = 0, sessions = 0 } = report;
  return averageMinutes || (sessions > 0 ? activeMinutes / sessions : 0);
}

export const periodLabel = ({ periodDays = 30 }: ActivityReport) =>
  periodDays === 1 ? 'HOY' : `ÚLTIMOS ${periodDays} DÍAS`;

/** Hours and minutes, as in "2h 5m" or "0h 5m". */
export const connectedTime = ({ activeMinutes = 0 }: ActivityReport) =>
  `${Math.floor(activeMinutes / 60)}h ${activeMinutes % 60}m`;
