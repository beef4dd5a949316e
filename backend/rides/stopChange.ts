import type { Place } from '@/domain/geometry';
import type { StopChangeProposal } from '@/domain/rides';
import { isManualKeltoPayment } from '@/domain/tripPayment';

import { RETURN_MS } from '../accounts/presence';
import { newId } from '../ids';
import { isOpen, stopsOf } from '../journeys/stops';
import { notNow } from '../refusal';
import type { World } from '../world';
import { detourTo } from './detour';
import { passengerName } from './passengerName';
import { directionOfRide, totalCents } from './ride';
import type { Ride } from './ride';
import { canAfford } from './rideMoney';
import {
  CHANGED,
  GONE_BY,
  metersPast,
  mustBeAboard,
  mustRideFreely,
  stillAhead,
} from './tripWishes';

/**
 * Lets a passenger aboard change their drop-off to a place off the line. They see the price first,
 * and then decide whether to ask the driver.
 */

const CHANGE_METERS = 3000;
/** How long the passenger has to decide, and then the driver to answer. */
const PROPOSAL_MS = 120_000;

/** Proposes another drop-off, with its price. */
export function quoteStopChange(world: World, ride: Ride, place: Place): StopChangeProposal {
  mustRideFreely(ride);
  const { paymentMethod: method, paymentStatus, exchangeRate } = ride;
  const isCash = isManualKeltoPayment(method);
  const isPaid = paymentStatus === 'PAID';
  if (!isPaid && !(isCash && paymentStatus === 'DUE') && !ride.trial) {
    throw notNow('Primero completa el pago de este viaje.');
  }
  const { stopChange } = ride;
  // The driver can no longer answer an expired request, so the passenger may ask again.
  if (stopChange?.status === 'REQUESTED' && stopChange.expiresAt > world.clock.now()) {
    throw notNow('Tu conductor todavía no ha respondido.');
  }

  const line = directionOfRide(ride)?.line ?? [];
  const dest = stillAhead(world, ride, place);
  const detour = detourTo(world.life, line, dest);
  if (detour.offMeters > CHANGE_METERS) {
    throw notNow('Ese lugar está muy lejos del trayecto. Elige otro más cerca.');
  }
  if (metersPast(world, ride, dest) > 0) throw notNow(GONE_BY);
  const others = world.acceptedRides(ride.unitId ?? '').filter(({ id }) => id !== ride.id);
  const branches = stopsOf(others)
    .filter(isOpen)
    .map((stop) => detourTo(world.life, line, stop).seconds)
    .filter((seconds) => seconds > 0);
  const total = totalCents(ride);
  const proposal: StopChangeProposal = {
    id: newId('cambio'),
    status: 'QUOTED',
    dest,
    extraCents: detour.cents,
    oldTotalCents: total,
    newTotalCents: total + detour.cents,
    seconds: Math.round(detour.seconds),
    expiresAt: world.clock.now() + PROPOSAL_MS,
    ...(isPaid &&
      detour.cents > 0 && {
        paymentPlan: { kind: isCash ? 'CASH_EXTRA' : 'WALLET_EXTRA', method, exchangeRate },
      }),
    itinerary: {
      plannedBranches: branches.length,
      remainingBranchSeconds: Math.round(branches.reduce((sum, seconds) => sum + seconds, 0)),
      affectedStops: others.length,
    },
    otherPassengers: others.length,
  };
  world.rides.update(ride, { stopChange: proposal });
  return proposal;
}

export function decideStopChange(
  world: World,
  ride: Ride,
  { proposalId, decision }: { proposalId: string; decision: 'REQUEST' | 'CANCEL' },
): StopChangeProposal {
  const { stopChange } = ride;
  if (stopChange?.id !== proposalId) throw notNow(CHANGED);
  const status = decision === 'REQUEST' ? 'REQUESTED' : 'CANCELLED';
  if (stopChange.status === status) return stopChange;
  const isAnswered = stopChange.status === 'ACCEPTED' || stopChange.status === 'REJECTED';
  // The first answer may have been lost, and the driver may have replied in the meantime.
  if (isAnswered && status === 'REQUESTED') return stopChange;
  const isOpen = stopChange.status === 'QUOTED' || stopChange.status === 'REQUESTED';
  if (!isOpen) throw notNow('Tu conductor ya respondió.');
  if (status === 'REQUESTED') {
    mustBeAboard(ride);
    if (stopChange.expiresAt <= world.clock.now()) throw notNow('La propuesta venció.');
    if (!canAfford(world, ride, stopChange)) {
      throw notNow('No tienes saldo suficiente.', 'INSUFFICIENT_BALANCE');
    }
  }
  const decided: StopChangeProposal = {
    ...stopChange,
    status,
    // The driver has to stop first, so give them the whole time, however long the passenger read.
    ...(status === 'REQUESTED' && { expiresAt: world.clock.now() + PROPOSAL_MS }),
  };
  world.rides.update(ride, { stopChange: decided });
  if (status === 'REQUESTED') {
    world.raise({
      type: 'passenger-asks',
      ride,
      message: `${passengerName(world, ride)} quiere bajar en otro lugar.`,
    });
    awaitAnswer(world, ride);
  }
  return decided;
}

/** Tells the passenger if the driver doesn't answer the request in time. */
function awaitAnswer(world: World, ride: Ride, pauseMs = 0): void {
  const { stopChange } = ride;
  if (stopChange?.status !== 'REQUESTED' || stopChange.isUnanswered) return;
  world.clock.after(Math.max(pauseMs, stopChange.expiresAt - world.clock.now()), () => {
    const isAboard = world.rides.get(ride.id) === ride && ride.status === 'PICKED_UP';
    // Any answer, withdrawal or new request has replaced it.
    if (!isAboard || ride.stopChange !== stopChange) return;
    world.rides.update(ride, { stopChange: { ...stopChange, isUnanswered: true } });
    world.raise({ type: 'change-declined', ride });
  });
}

/** After a restart, passengers still learn that their driver hasn't answered. */
export function resumeStopChanges(world: World): void {
  for (const { id } of world.units.all()) {
    for (const ride of world.acceptedRides(id)) awaitAnswer(world, ride, RETURN_MS);
  }
}
