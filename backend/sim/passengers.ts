import { nearestOnLine, pointAlong } from '@/domain/geometry';
import { isManualKeltoPayment } from '@/domain/tripPayment';

import { newAccount } from '../accounts/account';
import type { Account } from '../accounts/account';
import { unlessRefused } from '../refusal';
import { liveRideOf } from '../rides/ownRides';
import { directionOfRide, isFlexible, totalCents } from '../rides/ride';
import type { Ride } from '../rides/ride';
import { decideStopChange, quoteStopChange } from '../rides/stopChange';
import { askForStop, reportDropoff, stateTrip } from '../rides/tripWishes';
import type { World } from '../world';
import { townsperson } from './drivers';
import type { Waits } from './waits';

/** The simulated passengers, and what they do in a real driver's unit. */

const SECONDS = { sayPaid: 8, changeMind: 20, askForStop: 40, reportDropoff: 60 } as const;
const POCKET_CENTS = 2000;
const ELSEWHERE_DEGREES = 0.004;

export function freePassenger(world: World): Account {
  for (let index = 0; ; index += 1) {
    const person = townsperson('vecino', index);
    const account =
      world.accounts.get(person.id) ??
      world.accounts.add(newAccount({ ...person, createdAt: world.clock.now() }));
    if (liveRideOf(world, account.id)) continue;
    fillPocket(world, account);
    return account;
  }
}

/** Refills the balance of a simulated passenger from the bank, without an order. */
function fillPocket({ ledger, clock }: World, { id }: Account): void {
  const missing = POCKET_CENTS - ledger.balance(`wallet/${id}`);
  if (missing < POCKET_CENTS / 2) return;
  ledger.move(`recharge/${id}-${clock.now()}`, 'bank', `wallet/${id}`, missing);
}

/** Runs every second for each simulated passenger who is in a real driver's unit. */
export function rideAlong(world: World, waits: Waits, ride: Ride): void {
  const { id, stopRequest, stopChange } = ride;
  const isAfter = (what: keyof typeof SECONDS, isSo: boolean) =>
    waits.isOver(`${id} ${what}`, isSo, SECONDS[what]);

  const saysPaid = isManualKeltoPayment(ride.paymentMethod) && !ride.confirmation.payment;
  if (isAfter('sayPaid', saysPaid)) {
    stateTrip(world, ride, { kind: 'PAYMENT', answer: true, expectedTotalCents: totalCents(ride) });
  }
  if (!isFlexible(ride)) return;

  const changesMind = isRestless(ride) && ride.paymentStatus === 'PAID' && !stopChange;
  if (isAfter('changeMind', changesMind)) {
    // Near the end of the line, there may be no other place ahead.
    unlessRefused(() => {
      const { id: proposalId } = quoteStopChange(world, ride, elsewhere(world, ride));
      decideStopChange(world, ride, { proposalId, decision: 'REQUEST' });
    });
  }
  const isAsking = stopChange?.status === 'REQUESTED' && stopChange.expiresAt > world.clock.now();
  if (isAfter('askForStop', !isAsking && !stopRequest)) {
    const ahead = pointAhead(world, ride);
    const noticeId = `aviso-${id}`;
    const mode = ahead && ride.partySize === 1 ? 'POINT' : 'NEXT';
    askForStop(world, ride, { noticeId, mode, ...(mode === 'POINT' && { point: ahead }) });
  }
  const isNoticed = stopRequest?.status === 'ACKNOWLEDGED' && !stopRequest.isAskedAgain;
  const isStopping = isNoticed && !ride.dropoffReportedAt;
  if (isAfter('reportDropoff', isStopping)) reportDropoff(world, ride);
}

/** Whether a passenger will want another drop-off on the way. Every third one does. */
const isRestless = ({ id }: Ride) => parseInt(id.slice(-2), 16) % 3 === 0;

function pointAhead(world: World, ride: Ride, meters = 600) {
  const line = directionOfRide(ride)?.line ?? [];
  const fix = world.fixes.get(ride.unitId ?? '');
  return fix && pointAlong(line, nearestOnLine(line, fix).alongMeters + meters);
}

function elsewhere(world: World, ride: Ride) {
  const { lat, lng } = pointAhead(world, ride, 900) ?? ride.meetingPoint;
  return { lat, lng: lng + ELSEWHERE_DEGREES, label: 'Casa de un familiar' };
}
