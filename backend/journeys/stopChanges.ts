import type { StopChangeProposal } from '@/domain/rides';
import { activeStopNotice } from '@/domain/stopNotices';
import { isManualKeltoPayment } from '@/domain/tripPayment';

import { ves } from '../ledger/money';
import { notFound, notNow } from '../refusal';
import { AT_STOP_METERS } from '../rides/approach';
import { awayFromDropoff } from '../rides/ride';
import type { Ride } from '../rides/ride';
import { canAfford, collectSurcharge, paySurcharge } from '../rides/rideMoney';
import { metersPast } from '../rides/tripWishes';
import type { Unit } from '../units/unit';
import type { World } from '../world';

/** The driver's answers to what a passenger aboard asks for. */

/**
 * How far the new place may be behind the vehicle. A driver who answers while driving can turn
 * round, but not go back a long way.
 */
const TURNING_BACK_METERS = 300;
const TOO_LITTLE = 'Tu pasajero no tiene saldo suficiente para el cambio.';

/** Finds a ride that the unit has accepted and that hasn't ended. */
export function acceptedRide(world: World, unit: Unit, rideId: string): Ride {
  const ride = world.acceptedRides(unit.id).find(({ id }) => id === rideId);
  if (!ride) throw notFound('Ese pasajero no está en tu recorrido.');
  return ride;
}

export function answerStopRequest(
  world: World,
  ride: Ride,
  { action, noticeId }: { action: 'ACK' | 'CONTINUES'; noticeId: string },
): void {
  const { stopRequest } = ride;
  const status = action === 'ACK' ? 'ACKNOWLEDGED' : 'CONTINUES';
  if (stopRequest?.id === noticeId && stopRequest.status === status) return;
  if (!activeStopNotice(stopRequest) || stopRequest.id !== noticeId) {
    throw notNow('El aviso del pasajero ya terminó.');
  }
  const isDeclined = status === 'CONTINUES';
  const { point } = stopRequest;
  const isAhead = point && metersPast(world, ride, point) < -AT_STOP_METERS;
  // The driver may answer at a traffic light. The passenger still wants to get off further on. Ask
  // again there, but only once, even if an imprecise position then puts the vehicle further back.
  if (isAhead && stopRequest.isAskedAgain !== false) {
    const answered = {
      status: 'ACKNOWLEDGED',
      isAskedAgain: true,
      isStillAboard: isDeclined,
    } as const;
    return world.rides.update(ride, { stopRequest: { ...stopRequest, ...answered } });
  }
  world.rides.update(ride, {
    ...(isDeclined && awayFromDropoff(ride)),
    stopRequest: { ...stopRequest, status },
  });
  // A passenger who has reported getting off can't ask for another stop.
  if (isDeclined && !ride.dropoffReportedAt) world.raise({ type: 'stop-declined', ride });
}

interface Decision {
  proposalId: string;
  decision: 'ACCEPT' | 'REJECT' | 'COLLECT';
  expectedExtraCents?: number;
}

export function answerStopChange(world: World, ride: Ride, answer: Decision): void {
  const { stopChange } = ride;
  if (stopChange?.id !== answer.proposalId) throw notNow('La solicitud del pasajero cambió.');
  if (answer.decision === 'COLLECT') return collect(world, ride, answer);
  const status = answer.decision === 'ACCEPT' ? 'ACCEPTED' : 'REJECTED';
  if (stopChange.isUnaffordable && answer.decision === 'ACCEPT') throw notNow(TOO_LITTLE);
  if (stopChange.status === status) return undefined;
  if (stopChange.status !== 'REQUESTED') throw notNow('La solicitud del pasajero cambió.');
  if (stopChange.expiresAt <= world.clock.now()) throw notNow('La propuesta venció.');
  if (status === 'REJECTED') {
    world.rides.update(ride, { stopChange: { ...stopChange, status } });
    return world.raise({ type: 'change-declined', ride });
  }
  return acceptStopChange(world, ride);
}

/**
 * Moves the drop-off to the new place. If the fare is already paid, its total stays the same, and
 * the difference is a surcharge.
 */
function acceptStopChange(world: World, ride: Ride): void {
  const { stopChange } = ride;
  if (!stopChange) return;
  const { dest, extraCents } = stopChange;
  if (metersPast(world, ride, dest) > TURNING_BACK_METERS) {
    throw notNow('Ya pasaste por esa parada. Rechaza el cambio.');
  }
  // A place on the line costs nothing extra, so there is nothing to collect.
  const paymentPlan = extraCents > 0 ? (stopChange.paymentPlan ?? paidMeanwhile(ride)) : undefined;
  const amountVes = ves(extraCents, ride.exchangeRate);
  if (!canAfford(world, ride, { paymentPlan, extraCents })) {
    // The balance was high enough when the driver was asked. Both sides see why nothing changes.
    world.rides.update(ride, {
      stopChange: { ...stopChange, status: 'REJECTED', isUnaffordable: true },
    });
    world.raise({ type: 'change-declined', ride });
    throw notNow(TOO_LITTLE);
  }
  if (paymentPlan?.kind === 'WALLET_EXTRA') paySurcharge(world, ride);
  world.rides.update(ride, {
    ...awayFromDropoff(ride),
    dropoffArrivedAt: null,
    destination: dest,
    corridorDropoff: null,
    arrivalMode: 'DIRECT_DESTINATION',
    stopRequest: null,
    ...(!paymentPlan && { extraUsdCents: ride.extraUsdCents + extraCents }),
    stopChange: {
      ...stopChange,
      status: 'ACCEPTED',
      ...(paymentPlan && {
        paymentPlan,
        surcharge: {
          status: paymentPlan.kind === 'WALLET_EXTRA' ? 'PAID' : 'DUE',
          method: paymentPlan.method,
          cents: extraCents,
          amountVes,
        },
      }),
    },
  });
}

/**
 * How the surcharge is paid if the driver has received the fare in cash since the proposal was
 * made.
 */
const paidMeanwhile = ({
  paymentStatus,
  paymentMethod: method,
  exchangeRate,
}: Ride): StopChangeProposal['paymentPlan'] =>
  paymentStatus === 'PAID' ? { kind: 'CASH_EXTRA', method, exchangeRate } : undefined;

function collect(world: World, ride: Ride, { expectedExtraCents }: Decision): void {
  const surcharge = ride.stopChange?.surcharge;
  if (!surcharge || !isManualKeltoPayment(surcharge.method)) {
    throw notNow('Este viaje no tiene un recargo por cobrar.');
  }
  if (surcharge.status === 'PAID') return;
  if (expectedExtraCents !== undefined && expectedExtraCents !== surcharge.cents) {
    throw notNow('El importe cambió. Actualiza el viaje.');
  }
  collectSurcharge(world, ride);
}
