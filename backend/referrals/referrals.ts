import { isManualKeltoPayment } from '@/domain/tripPayment';
import { DAY_MS } from '@/domain/venezuelaTime';

import { invitedWith, referralCode } from '../accounts/account';
import type { Account } from '../accounts/account';
import { notNow } from '../refusal';
import { isOpen } from '../reservations/reservation';
import type { Ride } from '../rides/ride';
import type { World } from '../world';

/**
 * Whether a trip of an invited person earns a free ride for the person who invited them. It must
 * have been paid for through Kelto, since two people could invent trips with cash. Free trips don't
 * count, or each would earn the next one.
 */
const isPaidTrip = ({ status, paymentStatus, paymentMethod, isFree }: Ride) =>
  status === 'COMPLETED' &&
  paymentStatus === 'PAID' &&
  !isManualKeltoPayment(paymentMethod) &&
  !isFree;

/** The people whom this person has invited. */
export const invitesOf = (world: World, owner: Account): readonly Account[] =>
  world.accountsInvitedWith(referralCode(owner));

export function freeRidesOf(world: World, owner: Account) {
  const earned = invitesOf(world, owner).filter((each) => each.firstPaidTripAt !== null).length;
  const redeemed = owner.freeRidesUsed;
  const booked = world.reservationsOf(owner.id).filter((each) => each.isFree && isOpen(each));
  const available = Math.max(0, earned - redeemed - booked.length);
  return { earned, redeemed, available };
}

/**
 * How many more reservations can be booked as free. `freeRidesOf` still counts a free ride under
 * way as available.
 */
export function freeRidesToBook(world: World, owner: Account): number {
  const underWay = world.liveRidesOfPassenger(owner.id).filter(({ isFree }) => isFree);
  return Math.max(0, freeRidesOf(world, owner).available - underWay.length);
}

/**
 * Whether this person's next ride is free if they pay for it from their balance. `isBooked` is true
 * for the ride of a reservation that was booked as free: a free ride was set aside for it.
 */
export function hasFreeRide(world: World, accountId: string, isBooked = false): boolean {
  const account = world.accounts.get(accountId);
  if (!account) return false;
  const { earned, redeemed, available } = freeRidesOf(world, account);
  return available > 0 || (isBooked && earned > redeemed);
}

/**
 * Refuses a ride that was shown as free but no longer is, because another phone may have used the
 * free ride.
 */
export function mustStayFree(isFree: boolean, wasShownFree = false): void {
  if (isFree || !wasShownFree) return;
  throw notNow('Tu viaje gratis ya se usó. Revisa el total y confirma nuevamente.');
}

/**
 * How many invitations may count with the same driver within this time. A free ride can be worth
 * more than such a first trip costs, so a driver could arrange them.
 */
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
