import { DAY_MS, fromVenezuelaClock, scheduleDay, venezuelaClock } from '@/domain/venezuelaTime';

import type { PayoutAccount } from '../drivers/driver';
import type { Entry } from '../ledger/ledger';
import type { World } from '../world';

const PAYOUT_HOUR = 14;
const PAYOUT_WEEKDAYS = [1, 3, 5];
/**
 * The bank is done before the next payouts are due. With hours in place of days the demo driver's
 * payout, which the past dates a day or two back, would have arrived before anybody sees it on its way.
 */
export const TRANSFER_MS = 2 * DAY_MS;

export interface Payout {
  id: string;
  cents: number;
  createdAt: number;
  paidAt: number | null;
}

export const isComplete = (payout: PayoutAccount | undefined): boolean =>
  payout !== undefined && Object.values(payout).every((text) => text.trim() !== '');

const potOf = (id: string) => `payout/${id}` as const;
const idFrom = (entry: Entry) => entry.id.replace(/^payout\//, '');

/** Newest first. */
export function payoutsOf({ ledger }: World, driverId: string): Payout[] {
  return ledger
    .rareEntriesOf('payout', `driver/${driverId}`)
    .map((entry) => {
      const id = idFrom(entry);
      const paidAt = ledger.find(`transfer/${id}`)?.at ?? null;
      return { id, cents: entry.cents, createdAt: entry.at, paidAt };
    })
    .sort((a, b) => b.createdAt - a.createdAt);
}

/** Sends a driver all that was theirs at this time; once, however often it is asked for. */
export function payOut(world: World, driverId: string, dueAt: number): void {
  const { ledger, clock } = world;
  if (!isComplete(world.accounts.get(driverId)?.driver?.payout)) return;
  const pot = `driver/${driverId}` as const;
  const since = ledger.entriesSince(pot, dueAt + 1);
  const earnedSince = since.reduce((sum, { to, cents }) => sum + (to === pot ? cents : -cents), 0);
  const cents = Math.min(ledger.balance(pot), ledger.balance(pot) - earnedSince);
  if (cents <= 0) return;
  const id = `pago-${scheduleDay(dueAt)}-${driverId}`;
  ledger.move(`payout/${id}`, pot, potOf(id), cents);
  clock.after(TRANSFER_MS, () => transfer(world, id));
}

function transfer({ ledger }: World, id: string): void {
  ledger.move(`transfer/${id}`, potOf(id), 'bank', ledger.balance(potOf(id)));
}

/** What is on its way to this driver has arrived. */
export function finishPayouts(world: World, driverId: string): void {
  for (const { id } of payoutsOf(world, driverId)) transfer(world, id);
}

/** Payouts go out by themselves on their days; those that fell due while the service was away, now. */
export function resumePayouts(world: World): void {
  const { clock, accounts } = world;
  for (const { id: driverId } of accounts.all()) {
    for (const { id, createdAt, paidAt } of payoutsOf(world, driverId)) {
      if (paidAt !== null) continue;
      const wait = Math.max(0, createdAt + TRANSFER_MS - clock.now());
      clock.after(wait, () => transfer(world, id));
    }
  }
  const payEverybody = (dueAt: number) => {
    for (const { id, driver } of accounts.all()) if (driver) payOut(world, id, dueAt);
  };
  const awaitNext = () => {
    const next = payoutTimes(clock.now()).find((time) => time > clock.now()) ?? 0;
    clock.after(next - clock.now(), () => {
      payEverybody(next);
      awaitNext();
    });
  };
  payEverybody(payoutTimes(clock.now()).findLast((time) => time <= clock.now()) ?? 0);
  awaitNext();
}

/** Those of the days around a time, in order. */
function payoutTimes(around: number): number[] {
  const week = [-3, -2, -1, 0, 1, 2, 3].map((days) => {
    const day = venezuelaClock(around + days * DAY_MS);
    day.setUTCHours(PAYOUT_HOUR, 0, 0, 0);
    return day;
  });
  return week.filter((day) => PAYOUT_WEEKDAYS.includes(day.getUTCDay())).map(fromVenezuelaClock);
}
