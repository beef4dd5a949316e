import { DAY_MS, fromVenezuelaClock, scheduleDay } from '@/domain/venezuelaTime';

/** When a day began in Venezuela: today, or so many days before. */
export const dayStart = (now: number, daysAgo = 0): number =>
  fromVenezuelaClock(new Date(scheduleDay(now))) - daysAgo * DAY_MS;
