import { directionsOf, TRAYECTOS } from '@/backend/town/trayectos';
import { read } from '@/core/api/read';
import { serviceNow } from '@/core/api/serviceTime';
import { tell } from '@/core/api/tell';
import { pointAlong, nearestOnLine } from '@/domain/geometry';
import type { JourneyPassenger, JourneyStop, KeltoJourney } from '@/domain/journeys';
import type { DriverReservation } from '@/domain/reservations';
import { isManualKeltoPayment, tripTotalCents } from '@/domain/tripPayment';
import { endDay } from '@/driver/journey/endDay';
import {
  acceptKeltoJourneyBundle,
  acceptKeltoJourneyCandidate,
  changeKeltoJourneyDirection,
  confirmKeltoStopPayment,
  getActiveKeltoJourney,
  getKeltoJourneyBundle,
  getKeltoJourneyCandidates,
  rejectKeltoJourneyCandidate,
  startKeltoJourney,
} from '@/driver/journey/journeyInterface';
import { arriveAtStop, completeStop, dropFlexible, releaseStop } from '@/driver/journey/stopCalls';
import { nextActiveKeltoStop, pickupWaitRemainingSeconds } from '@/driver/journey/stopRules';
import { unitPath } from '@/driver/journey/unitPath';
import { loadWorkZones } from '@/driver/journey/workZones';

import type { Chance } from './chance';
import { settleWithKelto } from './driverMoney';
import { newPhone, type Phone } from './phone';

/** A driver, and where the vehicle really is, whatever the phone knows. */
export interface Driver {
  phone: Phone;
  unitId: string;
  routeId: string;
  isBack: boolean;
  along: number;
  isHome: boolean;
}

export const newDriver = (name: string, index: number): Driver => ({
  phone: newPhone(name),
  unitId: `unidad-${name}`,
  routeId: TRAYECTOS[index % TRAYECTOS.length]!.id,
  isBack: index % 2 === 1,
  along: 0,
  isHome: true,
});

const METERS_A_TURN = 700;

const directionOf = ({ routeId, isBack }: Driver) => directionsOf(routeId)[isBack ? 1 : 0]!;
const placeOf = (me: Driver) => pointAlong(directionOf(me).line, me.along);

/** Plays one minute of the driver's workday. */
export async function driverTurn(me: Driver, chance: Chance, isClosing: boolean): Promise<void> {
  const { unitId } = me;
  if (isClosing && me.isHome) return undefined;
  const known = await getActiveKeltoJourney(unitId);
  if (!known && isClosing) return goHome(me);
  const journey = known ?? (await startWork(me));
  // The service may have changed the journey's direction although the phone never heard of it.
  me.isBack = directionsOf(me.routeId)[1]?.zoneId === journey.targetZoneId;

  const stop = nextActiveKeltoStop(journey.stops);
  await drive(me, stop);
  await answerPassengers(me, journey, chance);
  if (stop && isAt(me, stop)) return atStop(me, journey, stop, chance);
  if (stop) return isClosing ? undefined : takeOffers(me, chance);
  if (isClosing) return goHome(me);
  if (me.along >= directionOf(me).trayecto.lengthMeters) return turnBack(me);
  if (chance.percent(5)) return keepAgenda(me, chance);
  if (chance.percent(2)) return settleWithKelto(chance);
  return takeOffers(me, chance);
}

const alongOf = (me: Driver, stop: JourneyStop) =>
  nearestOnLine(directionOf(me).line, stop).alongMeters;
const isAt = (me: Driver, stop: JourneyStop) => me.along >= alongOf(me, stop) - 1;

async function drive(me: Driver, stop: JourneyStop | null): Promise<void> {
  const end = stop ? alongOf(me, stop) : directionOf(me).trayecto.lengthMeters;
  me.along = Math.max(me.along, Math.min(me.along + METERS_A_TURN, end));
  await tell('/driver/location', { unitId: me.unitId, ...placeOf(me), speed: 10 });
}

async function zoneOf(me: Driver, isBack = me.isBack) {
  const zones = await loadWorkZones(null, true);
  return zones.find(({ id }) => id === directionsOf(me.routeId)[isBack ? 1 : 0]?.zoneId)!;
}

async function goHome(me: Driver): Promise<void> {
  await endDay(me.unitId);
  me.isHome = true;
}

async function startWork(me: Driver): Promise<KeltoJourney> {
  me.isHome = false;
  await tell(unitPath(me.unitId, 'start'), { routeId: me.routeId, ...placeOf(me) });
  return startKeltoJourney(me.unitId, await zoneOf(me), 4);
}

async function turnBack(me: Driver): Promise<void> {
  await changeKeltoJourneyDirection(me.unitId, await zoneOf(me, !me.isBack));
  me.isBack = !me.isBack;
  me.along = 0;
}

async function takeOffers({ unitId }: Driver, chance: Chance): Promise<void> {
  const offers = await getKeltoJourneyCandidates(unitId);
  if (offers.length > 1 && chance.percent(50)) {
    const { batchId, candidates } = await getKeltoJourneyBundle(unitId);
    const ids = candidates.map(({ requestId }) => requestId);
    if (batchId) return void (await acceptKeltoJourneyBundle(unitId, batchId, ids));
  }
  const [offer] = offers;
  if (!offer) return;
  if (chance.percent(5)) await rejectKeltoJourneyCandidate(unitId, offer.requestId);
  else await acceptKeltoJourneyCandidate(unitId, offer.requestId);
}

const isAboard = ({ status }: JourneyPassenger) => status === 'BOARDED';

async function atStop(me: Driver, journey: KeltoJourney, stop: JourneyStop, chance: Chance) {
  const { unitId } = me;
  const passenger = journey.passengers.find(({ requestId }) => requestId === stop.requestId);
  if (!passenger) throw new Error(`Nobody belongs to ${stop.id}`);
  const wait = pickupWaitRemainingSeconds(stop);
  // One passenger in sixteen never comes.
  if (wait !== null && passenger.requestId.charCodeAt(7) % 16 === 0) {
    if (wait === 0) await releaseStop(unitId, stop.id, false);
    return;
  }
  const cash = cashOf(passenger, stop.type === 'DROPOFF' && chance.percent(95));
  if (stop.flexibleDropoff && stop.type === 'DROPOFF') {
    await dropFlexible(unitId, stop.id, cash, false);
    return;
  }
  if (stop.status === 'PENDING') await arriveAtStop(unitId, stop.id);
  if (stop.type === 'PICKUP' && chance.percent(20)) return;
  const outcome = stop.type === 'DROPOFF' ? cash : undefined;
  await completeStop(unitId, stop.id, outcome);
}

function cashOf({ request }: JourneyPassenger, isReceived: boolean) {
  if (!isManualKeltoPayment(request.paymentMethod) || request.paymentStatus === 'PAID') {
    return undefined;
  }
  const cashOutcome = isReceived ? 'RECEIVED' : 'NOT_RECEIVED';
  return { cashOutcome, expectedTotalCents: tripTotalCents(request) } as const;
}

/** Accepts cash during the ride, and answers requests for another drop-off. */
async function answerPassengers({ unitId }: Driver, journey: KeltoJourney, chance: Chance) {
  for (const { request, requestId, paymentPickupStop } of journey.passengers.filter(isAboard)) {
    const { stopChange } = request.quickTarget;
    const path = unitPath(unitId, 'ride-requests', requestId, 'stop-change');
    const answer = (decision: string, more = {}) =>
      tell(path, { proposalId: stopChange?.id, decision, ...more }, { once: true });
    if (stopChange?.status === 'REQUESTED' && stopChange.expiresAt > serviceNow()) {
      await answer(chance.percent(80) ? 'ACCEPT' : 'REJECT');
    } else if (stopChange?.surcharge?.status === 'DUE') {
      await answer('COLLECT', { expectedExtraCents: stopChange.surcharge.cents });
    } else if (cashOf({ request } as JourneyPassenger, true) && chance.percent(50)) {
      await confirmKeltoStopPayment(unitId, paymentPickupStop.id, tripTotalCents(request));
    }
  }
}

async function keepAgenda({ unitId }: Driver, chance: Chance): Promise<void> {
  const path = '/driver/scheduled-rides';
  const { items } = await read<{ items: DriverReservation[] }>(path);
  const due = items.find(({ mine, canConfirm }) => mine && canConfirm);
  const offered = items.find(({ mine }) => !mine);
  if (due) await tell(`${path}/${due.id}/confirm`);
  else if (offered) await tell(`${path}/${offered.id}/accept`, { unitId });
  else if (items[0]?.status === 'ACCEPTED' && chance.percent(20)) {
    await tell(`${path}/${items[0].id}`, {}, { method: 'DELETE' });
  }
}
