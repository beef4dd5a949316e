import { referralCode } from '@/backend/accounts/account';
import type { World } from '@/backend/world';
import { read } from '@/core/api/read';
import type { DriverFinance } from '@/domain/finance';
import type { AccessWalletSummary } from '@/domain/money';

import { earnedBy, walletOf } from './books';
import type { Driver } from './driver';
import type { Passenger } from './passengerMemory';
import { must } from './phone';

const LONGEST_RIDE_MS = 3 * 60 * 60_000;

const cents = (usd: number) => Math.round(usd * 100);

/** Checks what must always be true of a passenger's rides. */
export function checkRides(world: World, { phone, id }: Passenger): void {
  const live = world.liveRidesOfPassenger(id);
  must(phone, live.length < 2, 'two rides at once');
  const isOld = live.some(({ createdAt }) => world.clock.now() - createdAt > LONGEST_RIDE_MS);
  must(phone, !isOld, 'a ride that never ends');
}

/** Checks that the app tells a passenger what really happened, once everybody is at home. */
export async function checkPassenger(world: World, me: Passenger): Promise<void> {
  const { phone, id, pressed, promised } = me;
  must(phone, !(await read('/client/ride-requests/active')), 'still waits for a ride');
  const { wallet } = await read<AccessWalletSummary>('/client/access-wallet');
  const [has, expected] = [cents(wallet.balanceUsd), walletOf(world, id)];
  must(phone, has === expected, `has ${has} cents in place of ${expected}`);

  const invited = world.accountsInvitedWith(referralCode(world.accounts.get(id)!)).length;
  const free = world
    .ridesOfPassenger(id)
    .filter(({ isFree, status }) => isFree && status === 'COMPLETED');
  must(phone, free.length <= invited, `rode ${free.length} times for free`);

  // If the search for a reservation has expired, it may be activated again. The quotes of its rides
  // are named after its own quote.
  const bookings = world.reservationsOf(id);
  const asked = world
    .ridesOfPassenger(id)
    .filter((ride) => !bookings.some(({ quoteId }) => ride.quoteId?.startsWith(`${quoteId}-`)));
  const quotes = new Set(asked.map(({ quoteId }) => quoteId));
  const rode = `${asked.length} rides of ${quotes.size} quotes, asked for ${pressed.ride} times`;
  must(phone, quotes.size === asked.length && asked.length <= pressed.ride, rode);
  must(phone, bookings.length <= pressed.booking, 'booked twice');
  const recharges = world.ordersOf(id).filter(({ purpose }) => purpose === 'RECHARGE');
  must(phone, recharges.length <= pressed.recharge, 'recharged twice');
  const tickets = world.ticketsOfAccount(id).length;
  must(phone, tickets <= pressed.support, 'wrote to support twice');
  for (const ride of promised.rides) must(phone, world.rides.get(ride), `${ride} is gone`);
  for (const order of promised.recharges) must(phone, world.orders.get(order), `${order} is gone`);
}

export async function checkDriver(world: World, { phone, unitId }: Driver): Promise<void> {
  const money = await read<DriverFinance>('/driver/finance');
  const { walletPositionUsd, totalPaidUsd, pendingLiquidationUsd } = money;
  const has = cents(walletPositionUsd + totalPaidUsd + pendingLiquidationUsd);
  const expected = earnedBy(world, unitId);
  must(phone, has === expected, `earned ${has} cents in place of ${expected}`);
  must(phone, world.acceptedRides(unitId).length === 0, 'still has somebody aboard');
  must(phone, !world.units.get(unitId)?.workday, 'is still at work');
}

/**
 * Checks that no money is lost or left behind, and that the service's memory holds nothing about
 * rides that are over.
 */
export function checkTown(world: World): void {
  const pots = world.ledger.balances();
  expect(pots.reduce((total, [, balance]) => total + balance, 0)).toBe(0);
  expect(pots.filter(([pot, balance]) => pot.startsWith('ride/') && balance !== 0)).toEqual([]);
  expect(world.passengerFixes.size).toBe(0);
  expect(world.journeyMoments.size).toBe(0);
}
