import { createHash } from 'node:crypto';

import { isManualKeltoPayment } from '@/domain/tripPayment';

import { invitedWith } from '../accounts/account';
import type { Account } from '../accounts/account';
import { paidCents } from '../rides/ride';
import type { Ride } from '../rides/ride';
import type { World } from '../world';

/**
 * Whoever brings somebody along travels once for free, as soon as the other has made a first trip and
 * paid for it through Kelto: a trip that only two people tell of would make money out of nothing.
 */

const LETTERS = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789';

/** Follows from the account, and never changes. */
export function referralCode({ id }: Pick<Account, 'id'>): string {
  const bytes = createHash('sha256').update(`referral/${id}`).digest().subarray(0, 8);
  return [...bytes].map((byte) => LETTERS[byte % LETTERS.length]).join('');
}

/** Whom this person brought along, with their first trip. */
export function invitesOf(world: World, owner: Account) {
  const code = referralCode(owner);
  return world.accountsInvitedWith(code).map((invited) => {
    const ends = world
      .ridesOfPassenger(invited.id)
      .filter(counts)
      .flatMap(({ endedAt }) => endedAt ?? []);
    return { invited, qualifiedAt: ends.length > 0 ? Math.min(...ends) : null };
  });
}

const counts = ({ status, paymentStatus, paymentMethod }: Ride) =>
  status === 'COMPLETED' && paymentStatus === 'PAID' && !isManualKeltoPayment(paymentMethod);

export function freeRidesOf(world: World, owner: Account) {
  const earned = invitesOf(world, owner).filter(({ qualifiedAt }) => qualifiedAt !== null).length;
  const redeemed = world.ledger.rareEntriesOf('gift', `wallet/${owner.id}`).length;
  return { earned, redeemed, available: earned - redeemed };
}

/** The owner's next trip after an invitation came true costs nothing: all that it cost comes back. */
export function giveFreeRide(world: World, ride: Ride): void {
  const owner = world.accounts.get(ride.passengerId);
  if (!owner || freeRidesOf(world, owner).available <= 0) return;
  const cents = paidCents(ride);
  world.ledger.move(`gift/${ride.id}`, 'kelto', `wallet/${owner.id}`, cents);
  world.raise({ type: 'ride-refunded', ride, cents });
}

/** Called when a trip is settled: the first one makes an invitation come true. */
export function qualifyInvite(world: World, ride: Ride): void {
  const invited = world.accounts.get(ride.passengerId);
  const code = invited && invitedWith(invited);
  if (!code) return;
  const isFirst = world.ridesOfPassenger(invited.id).filter(counts).length === 1;
  if (!counts(ride) || !isFirst) return;
  const owner = world.accounts.all().find((account) => referralCode(account) === code);
  if (owner) world.raise({ type: 'invite-qualified', owner, invited });
}
