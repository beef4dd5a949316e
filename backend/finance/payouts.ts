import { DAY_MS, fromVenezuelaClock, scheduleDay, venezuelaClock } from '@/domain/venezuelaTime';

import type { Account } from '../accounts/account';
import type { Driver, PayoutAccount } from '../drivers/driver';
import type { World } from '../world';
import { NEW_PAYOUT } from './payout';
import type { Payout } from './payout';

const PAYOUT_HOUR = 14;
const PAYOUT_WEEKDAYS = [1, 3, 5];
/**
 * How long the simulated bank takes: no longer than from one payout day to the next, but long
 * enough for the demo driver's payout to be still on its way. That one is dated a day or two back.
 */
export const TRANSFER_MS = 2 * DAY_MS;

export const isComplete = (payout: PayoutAccount | undefined): boolean =>
  payout !== undefined && Object.values(payout).every((text) => text.trim() !== '');

/**
 * Saves the payout account. The driver is notified of each real change, since somebody else may
 * have entered their own account.
 */
export function changePayoutAccount(
  world: World,
  account: Account,
  driver: Driver,
  payout: PayoutAccount,
): void {
  const fields = Object.keys(payout) as (keyof PayoutAccount)[];
  const isOther = fields.some((field) => payout[field] !== (driver.payout?.[field] ?? ''));
  world.accounts.update(account, { driver: { ...driver, payout } });
  if (isOther) world.raise({ type: 'payout-account-changed', account });
}

const potOf = (id: string) => `payout/${id}` as const;

/** Newest first. */
export const payoutsOf = (world: World, driverId: string): Payout[] =>
  world.payoutsOfDriver(driverId).toSorted((a, b) => b.createdAt - a.createdAt);

/**
 * Sends a driver everything that they had earned by `dueAt`. Repeated calls for the same day pay
 * only once.
 */
export function payOut(world: World, driverId: string, dueAt: number): void {
  const { ledger, clock, exchangeRate } = world;
  const to = world.accounts.get(driverId)?.driver?.payout;
  if (!to || !isComplete(to)) return;
  const pot = `driver/${driverId}` as const;
  const since = ledger.entriesSince(pot, dueAt + 1);
  const earnedSince = since.reduce((sum, each) => sum + (each.to === pot ? 1 : -1) * each.cents, 0);
  const cents = Math.min(ledger.balance(pot), ledger.balance(pot) - earnedSince);
  const id = `pago-${scheduleDay(dueAt)}-${driverId}`;
  if (cents <= 0 || world.payouts.get(id)) return;
  ledger.move(`payout/${id}`, pot, potOf(id), cents);
  const createdAt = clock.now();
  const payout = { ...NEW_PAYOUT, id, driverId, cents, exchangeRate, createdAt, to };
  awaitBank(world, world.payouts.add(payout));
}

/**
 * Lets the simulated bank confirm a payout in time. Without it, somebody has to call
 * `confirmPayout`.
 */
function awaitBank(world: World, payout: Payout): void {
  const { clock, life, payouts } = world;
  clock.after(Math.max(0, payout.createdAt + TRANSFER_MS - clock.now()), () => {
    if (life.isOn && payouts.get(payout.id) === payout) finish(world, payout);
  });
}

function finish(world: World, payout: Payout): void {
  if (payout.paidAt === null) confirmPayout(world, payout, String(world.clock.now()).slice(-8));
}

/** Records that the driver's bank has the money. A missing reference can be added later. */
export function confirmPayout(world: World, payout: Payout, reference = ''): void {
  const { id, paidAt } = payout;
  if (paidAt !== null) {
    if (payout.reference === '' && reference !== '') world.payouts.update(payout, { reference });
    return;
  }
  world.ledger.move(`transfer/${id}`, potOf(id), 'bank', world.ledger.balance(potOf(id)));
  world.payouts.update(payout, { paidAt: world.clock.now(), reference, to: null });
}

/** Completes all payouts that are still on their way to this driver. */
export function finishPayouts(world: World, driverId: string): void {
  for (const payout of payoutsOf(world, driverId)) finish(world, payout);
}

/**
 * Sends payouts on their days. At the start, it also sends those that became due while the service
 * was down.
 */
export function resumePayouts(world: World): void {
  const { clock, accounts } = world;
  for (const payout of world.payouts.all()) if (payout.paidAt === null) awaitBank(world, payout);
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

/** The times of all payouts within three days of a time, in order. */
function payoutTimes(around: number): number[] {
  const week = [-3, -2, -1, 0, 1, 2, 3].map((days) => {
    const day = venezuelaClock(around + days * DAY_MS);
    day.setUTCHours(PAYOUT_HOUR, 0, 0, 0);
    return day;
  });
  return week.filter((day) => PAYOUT_WEEKDAYS.includes(day.getUTCDay())).map(fromVenezuelaClock);
}
