import { DIRECTIONS, directionToZone } from '@/backend/town/trayectos';
import { ambiguousMatchingFailure } from '@/core/api/ambiguousFailure';
import type { ApiError } from '@/core/api/errors';
import { read } from '@/core/api/read';
import { serviceNow } from '@/core/api/serviceTime';
import { tell } from '@/core/api/tell';
import type { TrackedUnit } from '@/domain/corridors';
import { nearestOnLine, pointAlong } from '@/domain/geometry';
import type { AccessWalletSummary, RechargeOrder } from '@/domain/money';
import type { PassengerReservation, ScheduledQuote } from '@/domain/reservations';
import type { RideQuote, RideRequest, StopChangeProposal } from '@/domain/rides';

import type { Chance } from './chance';
import type { Passenger } from './passengerMemory';
import { answerFareOnBoard, passTheTime } from './passengerMoments';

const MINUTE_MS = 60_000;

const readActive = () => read<RideRequest | null>('/client/ride-requests/active');

/** Plays one look at the phone, and what the passenger does then. */
export async function passengerTurn(
  me: Passenger,
  chance: Chance,
  isClosing: boolean,
): Promise<void> {
  const ride = await readActive();
  await answerFareOnBoard(chance);
  if (ride) return rideOn(ride, chance, isClosing);
  if (isClosing) return undefined;
  if (chance.percent(5)) return passTheTime(me, chance);
  if (chance.percent(40) && (await keepBooking(chance))) return undefined;
  if (chance.percent(15)) return recharge(me, chance);
  if (chance.percent(10)) return book(me, chance);
  return askForRide(me, chance);
}

const METHODS = ['KELTO_BALANCE', 'KELTO_BALANCE', 'PAGO_MOVIL', 'CASH', 'USD_CASH'] as const;

function wishes(chance: Chance, { line, trayecto } = chance.of(DIRECTIONS), least = 0) {
  const { lengthMeters } = trayecto;
  const from = Math.min(chance.between(least, least + 2500), lengthMeters - 600);
  const to = chance.between(from + 500, lengthMeters);
  const [origin, destination] = [pointAlong(line, from), pointAlong(line, to)];
  return {
    originLat: origin.lat,
    originLng: origin.lng,
    originLabel: 'Casa',
    destinationLat: destination.lat,
    destinationLng: destination.lng,
    destinationLabel: 'Trabajo',
    partySize: chance.of([1, 1, 1, 2, 3]),
    exclusiveRide: chance.percent(10),
    arrivalMode: 'CORRIDOR',
    pickupMode: 'WALK_TO_PICKUP',
  } as const;
}

/** Passengers wait where they see a vehicle coming, and some ask for that one only. */
async function wishesNear(chance: Chance) {
  const { units } = await read<{ units: TrackedUnit[] }>('/client/tracking');
  const free = units.filter(({ quickAvailable }) => quickAvailable);
  if (free.length === 0) return wishes(chance);
  const unit = chance.of(free);
  const direction = directionToZone(unit.targetZoneId)!;
  const along = nearestOnLine(direction.line, unit).alongMeters;
  const isAimed = chance.percent(30);
  return {
    ...wishes(chance, direction, along + 300),
    ...(isAimed && {
      quickUnitId: unit.id,
      quickJourneyId: unit.journeyId,
      quickTargetZoneId: unit.targetZoneId,
    }),
  };
}

async function askForRide(me: Passenger, chance: Chance): Promise<void> {
  const trip = await wishesNear(chance);
  const body = { ...trip, city: 'Maturín', flexibleDropoff: chance.percent(40) };
  const quote = await tell<RideQuote>('/client/ride-requests/preview', body);
  if (!quote.available) return;
  me.pressed.ride += 1;
  const request = { quoteId: quote.quoteId, paymentMethod: chance.of(METHODS) };
  try {
    const ride = await tell<RideRequest>('/client/ride-requests', request);
    me.promised.rides.push(ride.id);
  } catch (failure) {
    if (/saldo/.test((failure as Error).message)) return void (await recharge(me, chance));
    // If the answer was lost, the ride may exist already. Look first, like the planner, and don't
    // ask for a second one.
    if ((failure as ApiError).status !== 409 && !ambiguousMatchingFailure(failure)) throw failure;
    await readActive();
  }
}

async function rideOn(ride: RideRequest, chance: Chance, isClosing: boolean): Promise<void> {
  const path = `/client/ride-requests/${ride.id}`;
  if (ride.status === 'SEARCHING' || ride.status === 'MATCHED') {
    const waited = serviceNow() - Date.parse(ride.createdAt);
    const isTired = isClosing || waited > 40 * MINUTE_MS || chance.percent(3);
    if (isTired) await tell(path, {}, { method: 'DELETE', once: true });
    return;
  }
  if (chance.percent(10)) await changeStop(path, chance);
  else if (ride.quickTarget.flexibleDropoff && chance.percent(30)) {
    await tell(`${path}/confirm-dropoff`);
  }
}

async function changeStop(path: string, chance: Chance): Promise<void> {
  const { destinationLat: lat, destinationLng: lng } = wishes(chance);
  const place = { lat, lng, label: 'Otro lugar' };
  const { id } = await tell<StopChangeProposal>(`${path}/stop-change/quote`, place, { once: true });
  const body = { proposalId: id, decision: 'REQUEST' };
  await tell(`${path}/stop-change`, body, { once: true });
}

async function recharge(me: Passenger, chance: Chance): Promise<void> {
  const { wallet, recharges } = await read<AccessWalletSummary>('/client/access-wallet');
  if (wallet.balanceUsd > 10 || recharges.lastOrder?.status === 'PENDING') return;
  const body = { purpose: 'WALLET', amountUsd: chance.between(5, 20) };
  me.pressed.recharge += 1;
  const order = await tell<RechargeOrder>('/client/recharge-orders', body, { once: true });
  me.promised.recharges.push(order.id);
}

async function book(me: Passenger, chance: Chance): Promise<void> {
  const at = serviceNow() + chance.between(30, 24 * 60) * MINUTE_MS;
  const scheduledAt = new Date(at).toISOString();
  const path = '/client/scheduled-rides';
  const quote = await tell<ScheduledQuote>(`${path}/preview`, {
    ...wishes(chance),
    city: 'Maturín',
    scheduledAt,
  });
  if (!quote.available) return;
  const isSeries = chance.percent(30);
  const isForOne = chance.percent(30);
  const occurrenceCount = isSeries ? chance.between(2, 5) : 1;
  me.pressed.booking += occurrenceCount;
  await tell(path, {
    quoteId: quote.quoteId,
    scheduledAt,
    preference: isForOne ? 'DRIVER' : 'ANY',
    ...(isForOne && { driverId: `cuenta-chofer${chance.between(0, 3)}` }),
    autoActivate: false,
    frequency: isSeries ? 'DAILY' : 'ONCE',
    occurrenceCount,
    fallbackAllowed: chance.percent(70),
    paymentMethod: 'KELTO_BALANCE',
  });
}

/** Activates, confirms or cancels a reservation. Returns whether one needed it. */
async function keepBooking(chance: Chance): Promise<boolean> {
  const bookings = await read<PassengerReservation[]>('/client/scheduled-rides');
  const due = bookings.find(({ canActivate, canConfirm }) => canActivate || canConfirm);
  if (!due) return false;
  const path = `/client/scheduled-rides/${due.id}`;
  if (due.seriesId && chance.percent(3)) {
    await tell(`/client/scheduled-rides/series/${due.seriesId}`, {}, { method: 'DELETE' });
  } else if (chance.percent(5)) await tell(path, {}, { method: 'DELETE' });
  else await tell(`${path}/${due.canActivate ? 'activate' : 'confirm'}`);
  return true;
}
