import { isManualKeltoPayment } from '@/domain/tripPayment';
import { DAY_MS } from '@/domain/venezuelaTime';

import { invitedWith, referralCode } from '../accounts/account';
import type { Account } from '../accounts/account';
import { notNow } from '../refusal';
import { isOpen } from '../reservations/reservation';
import type { Ride } from '../rides/ride';
import type { World } from '../world';

/**
 * Whoever brings somebody along travels once for free, as soon as the other has made a first trip and
 * paid for it through Kelto: a trip that only two people tell of would make money out of nothing, and so
 * would one that was free itself.
 */
const isPaidTrip = ({ status, paymentStatus, paymentMethod, isFree }: Ride) =>
  status === 'COMPLETED' &&
  paymentStatus === 'PAID' &&
  !isManualKeltoPayment(paymentMethod) &&
  !isFree;

/** Whom this person brought along. */
export const invitesOf = (world: World, owner: Account): readonly Account[] =>
  world.accountsInvitedWith(referralCode(owner));

export function freeRidesOf(world: World, owner: Account) {
  const earned = invitesOf(world, owner).filter((each) => each.firstPaidTripAt !== null).length;
  // Once the fare of a free ride came back afterwards.
  const givenBack = world.ledger.rareEntriesOf('gift', `wallet/${owner.id}`).length;
  const redeemed = owner.freeRidesUsed + givenBack;
  const booked = world.reservationsOf(owner.id).filter((each) => each.isFree && isOpen(each));
  const available = Math.max(0, earned - redeemed - booked.length);
  return { earned, redeemed, available };
}

/** So many rides for later may count on being free: one that is under way uses its own up. */
export function freeRidesToBook(world: World, owner: Account): number {
  const underWay = world.liveRidesOfPassenger(owner.id).filter(({ isFree }) => isFree);
  return Math.max(0, freeRidesOf(world, owner).available - underWay.length);
}

/** Kelto pays this person's next ride by balance. One that was booked as free has kept its own. */
export function hasFreeRide(world: World, accountId: string, isBooked = false): boolean {
  const account = world.accounts.get(accountId);
  if (!account) return false;
  const { earned, redeemed, available } = freeRidesOf(world, account);
  return available > 0 || (isBooked && earned > redeemed);
}

/** Another phone of theirs may have used it since: nobody pays for what they were shown as free. */
export function mustStayFree(isFree: boolean, wasShownFree = false): void {
  if (isFree || !wasShownFree) return;
  throw notNow('Tu viaje gratis ya se usó. Revisa el total y confirma nuevamente.');
}

/** A free ride is worth more than many a first trip: no driver may bring them about one after the other. */
const MOST_BROUGHT = { count: 3, withinMs: 7 * DAY_MS };

function hasBroughtMany({ accountsBroughtBy, clock }: World, driverId: string): boolean {
  const since = clock.now() - MOST_BROUGHT.withinMs;
  const recent = accountsBroughtBy(driverId).filter((each) => (each.firstPaidTripAt ?? 0) > since);
  return recent.length >= MOST_BROUGHT.count;
}

/** Called once for each trip, when it is settled. */
export function countTrip(world: World, ride: Ride): void {
  const passenger = world.accounts.get(ride.passengerId);
  if (!passenger) return;
  if (ride.isFree) {
    world.accounts.update(passenger, { freeRidesUsed: passenger.freeRidesUsed + 1 });
  }
  if (passenger.firstPaidTripAt !== null || !isPaidTrip(ride)) return;
  const driverId = world.units.get(ride.unitId)?.driverId ?? null;
  if (invitedWith(passenger) && driverId && hasBroughtMany(world, driverId)) {
    world.accounts.update(passenger, { isInvitationHeld: true });
    return;
  }
  const firstPaidTripAt = world.clock.now();
  world.accounts.update(passenger, { firstPaidTripAt, firstPaidTripWith: driverId });
  const [owner] = world.accountsWithCode(invitedWith(passenger) ?? '');
  if (owner) world.raise({ type: 'invite-qualified', owner, invited: passenger });
}

/** Of invited people who made it before their accounts told of it. */
export function recallFirstTrips({ accounts, ridesOfPassenger }: World): void {
  for (const account of accounts.all()) {
    const { firstPaidTripAt, isInvitationHeld } = account;
    if (firstPaidTripAt !== null || isInvitationHeld || !invitedWith(account)) continue;
    const ends = ridesOfPassenger(account.id)
      .filter(isPaidTrip)
      .flatMap(({ endedAt }) => endedAt ?? []);
    if (ends.length > 0) accounts.update(account, { firstPaidTripAt: Math.min(...ends) });
  }
}
