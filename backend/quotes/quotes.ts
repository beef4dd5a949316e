import type { Place } from '@/domain/geometry';
import type { RideFare, RideQuote } from '@/domain/rides';
import { scheduleDay } from '@/domain/venezuelaTime';

import type { Account } from '../accounts/account';
import { demoRunOf } from '../demo/demoRuns';
import { newId } from '../ids';
import { Refusal } from '../refusal';
import { NEAR_PICKUP_METERS } from '../rides/approach';
import { rideOfQuote } from '../rides/ownRides';
import { directionOfRide } from '../rides/ride';
import type { Settings } from '../settings';
import { ENDS_HERE } from '../town/onLine';
import { isAway } from '../tracking/away';
import { hasSeats } from '../tracking/coming';
import { isInReach, waitFor, walkSecondsOf } from '../tracking/reach';
import { metersAhead, sightOf, unitsInSight, withoutOwn } from '../tracking/sight';
import type { Sighting } from '../tracking/sight';
import { townView } from '../tracking/townView';
import type { World } from '../world';
import type { Shown } from './bestCorridor';
import { corridorFor, isTripServed } from './corridor';
import { detourIssue, planFor } from './plan';
import type { Plan } from './plan';
import { priceOf } from './price';
import type { Price } from './price';
import type { Quote } from './quote';
import { noUnit, passesTooSoon, quoteRecord } from './quoteRecord';
import { isAimed, isAutomatic } from './quoteRequest';
import type { QuoteRequest } from './quoteRequest';
import { vehicleFor } from './vehicles';

const QUOTE_MS = 5 * 60_000;
const FULL = 'Ese vehículo ya no tiene puestos para ti. Elige otro.';
/** The vehicle has passed the passenger, or will have before its driver can be asked. */
const NOT_NOW = 'Ese vehículo no puede recogerte ahora. Elige otro.';
/**
 * The chosen vehicle doesn't go to the destination, but a trayecto does. That may be one whose
 * vehicles the home doesn't show, so send the passenger to the planner, which finds it.
 */
const NOT_THERE = 'Ese vehículo no te lleva ahí. Planifica tu viaje desde Viajar.';

const noCorridor = (message: string): RideQuote => ({
  available: false,
  code: 'NO_CORRIDOR',
  coverageAvailable: false,
  message,
});

/** What the passenger can change if no trayecto serves the trip. */
function otherTrip(request: QuoteRequest): string {
  if (request.flexibleDropoff) {
    return 'Estás muy lejos de este trayecto. Acércate y vuelve a buscar.';
  }
  // A chosen vehicle picks the passenger up where they are.
  return isAimed(request)
    ? 'Ningún trayecto va directo de aquí a ese destino. Vuelve al mapa y elige otro.'
    : 'Ningún trayecto va directo de la salida al destino. Cambia uno de los dos.';
}

/** Keeps the quotes, so that a request costs what the passenger saw. */
export class Quotes {
  #quotes = new Map<string, Quote>();
  /** The last quote of each account for a ride now, outside trial runs. */
  #shown = new Map<string, Quote>();

  constructor(
    private readonly world: World,
    private readonly timeSurcharge: Settings['timeSurcharge'],
  ) {}

  /** The account's own quote, if it is still valid and was made for this time. */
  find(id: string, { id: accountId }: Account, scheduledAt: number | null = null) {
    const quote = this.#quotes.get(id);
    const isOwn = quote?.accountId === accountId && quote.scheduledAt === scheduledAt;
    const isGood = isOwn && quote.expiresAt > this.world.clock.now();
    return isGood ? quote : undefined;
  }

  /** The town of the quote's ride. Undefined if it is for a trial run that is over. */
  townOf({ accountId, runId }: Quote): World | undefined {
    if (!runId) return this.world;
    const run = demoRunOf(this.world, accountId);
    return run?.id === runId ? run.town : undefined;
  }

  /**
   * Fails if the chosen vehicle drives in another direction than when the quote was made, or has
   * filled up since.
   */
  mustHaveItsVehicle(town: World, { journeyId, wishes }: Quote): void {
    if (journeyId === null) return;
    const unit = town.units.get(wishes.aimedUnitId);
    const sighting = unit && sightOf(town, unit);
    if (sighting?.journeyId !== journeyId || sighting.direction.direction !== wishes.direction) {
      throw new Refusal(410, 'Ese vehículo ya va en otro sentido. Elige otro.');
    }
    if (!hasSeats(sighting, wishes)) {
      throw new Refusal(410, FULL);
    }
  }

  /**
   * What the quote's passenger asked for. If the vehicle that an automatic request found has filled
   * up, or they can no longer reach it, all others are asked. Fails if they can't reach any other.
   */
  wishesNow(town: World, { wishes }: Quote, account: Account): Quote['wishes'] {
    const direction = directionOfRide(wishes);
    const unit = town.units.get(wishes.aimedUnitId);
    if (!direction || (unit && !wishes.isAutomatic)) return wishes;
    const walkSeconds = walkSecondsOf(town, wishes);
    const running = withoutOwn(unitsInSight(town, wishes.routeId), account);
    const found = running.find((sighting) => sighting.unit === unit);
    if (!unit || (found && !hasSeats(found, wishes))) {
      // The last seat may have been taken since.
      const next = vehicleFor(town, running, { direction, wishes, walkSeconds });
      return { ...wishes, aimedUnitId: null, ...(!next && { isUncertain: true }) };
    }
    const { meetingPoint } = wishes;
    const isComing =
      found?.direction.id === direction.id &&
      // The driver may still stop a little beyond the meeting point.
      metersAhead(found, meetingPoint) >= -NEAR_PICKUP_METERS &&
      isInReach(waitFor(town, found, { direction, point: meetingPoint, walkSeconds }));
    if (isComing) return wishes;
    const other = vehicleFor(town, running, { direction, wishes, walkSeconds });
    if (other?.isInReach) return { ...wishes, aimedUnitId: null };
    throw new Refusal(410, 'Ya no llegas a tiempo para ese vehículo. Vuelve a buscar.');
  }

  /**
   * Makes a quote. With `scheduledAt`, it is for a later ride, so no vehicle has to be available
   * now.
   */
  make(account: Account, request: QuoteRequest, scheduledAt: number | null = null): RideQuote {
    // A reservation lasts longer than any trial run, so it never belongs to one.
    const runId = scheduledAt === null ? request.demoRunId : undefined;
    const run = runId ? demoRunOf(this.world, account.id) : undefined;
    if (runId && run?.id !== runId) {
      return noUnit('La sesión de prueba terminó. Regresa a Inicio.');
    }
    const world = run?.town ?? this.world;
    const corridor = corridorFor(world, request, run, {
      running: scheduledAt === null ? withoutOwn(townView(world), account) : null,
      shown: scheduledAt === null ? this.#shownTo(account, request) : undefined,
    });
    if (corridor === 'GONE') return noUnit('La unidad dejó de estar disponible.');
    if (corridor === 'ENDS_HERE') return noCorridor(ENDS_HERE);
    if (!corridor) {
      const isServed = isAimed(request) && isTripServed(request, run);
      return isServed ? noUnit(NOT_THERE) : noCorridor(otherTrip(request));
    }
    const plan = planFor(world.life, request, corridor);
    const message = detourIssue(request, plan);
    if (message) {
      return { available: false, code: 'DETOUR_LIMIT', coverageAvailable: true, message };
    }
    const now = world.clock.now();
    const price = priceOf(plan, request, {
      exchangeRate: world.exchangeRate,
      // The surcharge is only for today. Nobody knows yet whether another day will have one.
      kind: scheduleDay(scheduledAt ?? now) === scheduleDay(now) ? this.timeSurcharge : undefined,
    });
    const { fare } = price;

    const inSight = unitsInSight(world, corridor.direction.trayecto.id);
    const running = withoutOwn(inSight, account);
    const wishes = wishesFor(request, plan, price);
    // Nobody needs to reach a vehicle of today for a later ride.
    const walkSeconds = scheduledAt === null ? walkSecondsOf(world, wishes) : 0;
    const { direction } = corridor;
    const chosenId = request.quickUnitId;
    const coming = vehicleFor(world, running, { direction, wishes, walkSeconds, chosenId });
    const fitting = coming?.sighting;
    const isForOne = isAimed(request) || isAutomatic(request);
    const isMissing = running.length === 0 || (isForOne && !fitting);
    if (scheduledAt === null && isMissing) return noneFits(request, running, fare);
    if (coming && !coming.isInReach) return passesTooSoon(request, plan, fare, coming.seconds);

    const chosen = isForOne ? fitting : undefined;
    // Nobody knows when a driver who is away comes back.
    const next = fitting && !isAway(world, fitting.unit.id) ? fitting : undefined;
    const quote: Quote = {
      id: newId(run ? 'demo-quote' : 'cotizacion'),
      accountId: account.id,
      expiresAt: now + QUOTE_MS,
      scheduledAt,
      runId: run?.id ?? null,
      journeyId: isAimed(request) ? (chosen?.journeyId ?? null) : null,
      // If the vehicle still has to turn, don't ask only this one: the first to be there should
      // take the ride.
      wishes: {
        ...wishes,
        aimedUnitId: chosen?.direction.id === corridor.direction.id ? chosen.unit.id : null,
        ...(scheduledAt === null && !next && !isAimed(request) && { isUncertain: true }),
      },
    };
    this.#keep(quote);
    return quoteRecord(world, { request, plan, quote, fare, chosen, next });
  }

  /** What the passenger is looking at, if they ask for the same trip again. */
  #shownTo({ id }: Account, request: QuoteRequest): Shown | undefined {
    const last = this.#shown.get(id);
    if (!last || last.expiresAt <= this.world.clock.now()) return undefined;
    const { destination, partySize, exclusive, comfort } = last.wishes;
    const { lat, lng }: Partial<Place> = destination;
    const isSame = lat === request.destinationLat && lng === request.destinationLng;
    // After a search, a new one begins, perhaps because no driver came.
    const isOver = !isSame || rideOfQuote(this.world, id, last.id) !== undefined;
    const direction = directionOfRide(last.wishes);
    if (isOver || !direction) return undefined;
    const hasNewOptions =
      partySize !== request.partySize ||
      exclusive !== (request.exclusiveRide ?? false) ||
      comfort !== (request.comfortPreference ?? 'ANY');
    return { directionId: direction.id, hasNewOptions };
  }

  #keep(quote: Quote): void {
    const { id, accountId, scheduledAt, runId } = quote;
    for (const quotes of [this.#quotes, this.#shown]) forgetOld(quotes, this.world.clock.now());
    this.#quotes.set(id, quote);
    if (scheduledAt !== null || runId !== null) return;
    // Move the account to the end, because `forgetOld` needs the oldest quotes first.
    this.#shown.delete(accountId);
    this.#shown.set(accountId, quote);
  }
}

/**
 * Removes the expired quotes. All are valid for the same time, so the oldest expire first. This
 * runs for each new quote, so it stops at the first valid one instead of looking at all of them.
 */
export function forgetOld(quotes: Map<string, Pick<Quote, 'expiresAt'>>, now: number): void {
  for (const [id, { expiresAt }] of quotes) {
    // A quote that would be valid for much longer was made before the machine's clock was set back.
    if (expiresAt > now && expiresAt <= now + 2 * QUOTE_MS) return;
    quotes.delete(id);
  }
}

/** The answer if the trayecto has no vehicles, or not the one that the passenger wants. */
function noneFits(request: QuoteRequest, running: readonly Sighting[], fare: RideFare): RideQuote {
  const chosen = running.find(({ unit }) => unit.id === request.quickUnitId);
  if (isAimed(request)) {
    const isFull = chosen && !hasSeats(chosen, { ...request, exclusive: request.exclusiveRide });
    return noUnit(isFull ? FULL : NOT_NOW, { fare });
  }
  return noUnit(
    'Ahora no hay un Kelto para este viaje. Inténtalo más tarde o prográmalo para otra hora.',
    {
      fare,
      availabilityStatus: running.length === 0 ? 'NO_LIVE_UNITS' : 'WAITING_COMPATIBLE_UNIT',
    },
  );
}

const wishesFor = (
  request: QuoteRequest,
  { corridor, foot, isFetched, isBrought }: Plan,
  { ride }: Price,
): Omit<Quote['wishes'], 'aimedUnitId'> => ({
  origin: corridor.origin,
  destination: corridor.destination ?? { label: request.destinationLabel || 'Parada libre' },
  meetingPoint: isFetched ? corridor.origin : foot,
  corridorDropoff: corridor.destination && !isBrought ? corridor.dropoff.point : null,
  routeId: corridor.direction.trayecto.id,
  direction: corridor.direction.direction,
  partySize: request.partySize,
  exclusive: request.exclusiveRide ?? false,
  comfort: request.comfortPreference ?? 'ANY',
  pickupMode: isFetched ? 'AUTO_DETOUR' : 'WALK_TO_PICKUP',
  arrivalMode: isBrought ? 'DIRECT_DESTINATION' : 'CORRIDOR',
  ...ride,
  excludedUnitId: request.automaticExcludeUnitId,
  isAutomatic: isAutomatic(request),
});
