import type { Static } from '@sinclair/typebox';
import { Type } from '@sinclair/typebox';

import type { Place, Point } from '@/domain/geometry';
import type { QuoteOption, RideFare, RideQuote } from '@/domain/rides';

import type { Account } from '../accounts/account';
import { iso } from '../clock';
import { demoDirections, demoZoneId } from '../demo/demoFleet';
import { demoRunOf } from '../demo/demoRuns';
import type { DemoRun } from '../demo/demoRuns';
import { Id, Latitude, Longitude, Text, OneOf } from '../http/schemas';
import { newId } from '../ids';
import { EXCHANGE_RATE, percentOf, usd, ves } from '../ledger/money';
import { placeAt } from '../maps/places';
import { detourTo } from '../rides/detour';
import type { Detour } from '../rides/detour';
import type { Settings } from '../settings';
import { walkingWay } from '../town/roads';
import { DIRECTIONS, directionToZone } from '../town/trayectos';
import { secondsTo, sightOf, unitsInSight } from '../tracking/sight';
import type { Sighting } from '../tracking/sight';
import { wholeMinutes } from '../tracking/trackedUnit';
import type { World } from '../world';
import { bestCorridor, corridorOn } from './corridor';
import type { Corridor } from './corridor';
import type { Quote } from './quote';

export const QuoteRequest = Type.Object({
  originLat: Latitude,
  originLng: Longitude,
  originLabel: Text(1, 300),
  destinationLat: Type.Optional(Latitude),
  destinationLng: Type.Optional(Longitude),
  destinationLabel: Type.Optional(Type.String({ maxLength: 300 })),
  partySize: Type.Integer({ minimum: 1, maximum: 4 }),
  exclusiveRide: Type.Optional(Type.Boolean()),
  comfortPreference: Type.Optional(OneOf('AIR', 'NO_AIR', 'ANY')),
  arrivalMode: Type.Optional(OneOf('CORRIDOR', 'DIRECT_DESTINATION')),
  pickupMode: Type.Optional(OneOf('WALK_TO_PICKUP', 'AUTO_DETOUR')),
  flexibleDropoff: Type.Optional(Type.Boolean()),
  quickUnitId: Type.Optional(Id),
  quickJourneyId: Type.Optional(Id),
  quickTargetZoneId: Type.Optional(Id),
  automaticRouteId: Type.Optional(Id),
  automaticTargetZoneId: Type.Optional(Id),
  automaticExcludeUnitId: Type.Optional(Type.String()),
  demoRunId: Type.Optional(Type.String()),
});
type Request = Static<typeof QuoteRequest>;

const QUOTE_MS = 5 * 60_000;
const ON_LINE_METERS = 25;
const DETOUR_METERS = 2000;
const WHOLE_VEHICLE_SEATS = 4;
const AIR_PERCENT = 150;
const SURCHARGE_PERCENT = 10;
const PRICING = 'KELTO_FLAT_V25_1';

const NO_CORRIDOR = {
  available: false,
  code: 'NO_CORRIDOR',
  coverageAvailable: false,
  message: 'Ningún trayecto une estos dos puntos.',
} as const;

/** Keeps what was offered, so that a request costs what its passenger saw. */
export class Quotes {
  #quotes = new Map<string, Quote>();

  constructor(
    private readonly world: World,
    private readonly timeSurcharge: Settings['timeSurcharge'],
  ) {}

  /** An own one that still stands, for the time that it was asked for. */
  find(id: string, { id: accountId }: Account, scheduledAt: number | null = null) {
    const quote = this.#quotes.get(id);
    const isOwn = quote?.accountId === accountId && quote.scheduledAt === scheduledAt;
    const isGood = isOwn && quote.expiresAt > this.world.clock.now();
    return isGood ? quote : undefined;
  }

  /** Where its ride will be; nowhere once its trial run is over. */
  townOf({ accountId, runId }: Quote): World | undefined {
    if (!runId) return this.world;
    const run = demoRunOf(this.world, accountId);
    return run?.id === runId ? run.town : undefined;
  }

  /** With a time for a ride later: no vehicle needs to run now. */
  make(account: Account, request: Request, scheduledAt: number | null = null): RideQuote {
    // A reservation outlives every run: it is never a trial.
    const runId = scheduledAt === null ? request.demoRunId : undefined;
    const run = runId ? demoRunOf(this.world, account.id) : undefined;
    if (runId && run?.id !== runId) {
      return noUnit('La sesión de prueba terminó. Regresa a Inicio.');
    }
    const world = run?.town ?? this.world;
    const origin = { lat: request.originLat, lng: request.originLng, label: request.originLabel };
    const destination = destinationOf(request);
    const corridor = corridorFor(world, request, { origin, destination, run });
    if (corridor === 'GONE') return noUnit('La unidad dejó de estar disponible.');
    if (!corridor) return NO_CORRIDOR;

    const { direction, pickup, dropoff } = corridor;
    const isWhole = request.exclusiveRide === true || request.partySize === WHOLE_VEHICLE_SEATS;
    const toPickup = detourTo(world.life, direction.line, origin);
    const toDropoff = destination && detourTo(world.life, direction.line, destination);
    const isFetched = request.pickupMode === 'AUTO_DETOUR' && isWhole;
    const isBrought = request.arrivalMode === 'DIRECT_DESTINATION' && toDropoff !== null;
    const isTooFar =
      (isFetched && toPickup.offMeters > DETOUR_METERS) ||
      (isBrought && toDropoff.offMeters > DETOUR_METERS);
    if (isTooFar) {
      const message = 'Ese punto está muy lejos del trayecto para un desvío.';
      return { available: false, code: 'DETOUR_LIMIT', coverageAvailable: true, message };
    }

    const pickupCents = isFetched ? toPickup.cents : 0;
    const dropoffCents = isBrought ? toDropoff.cents : 0;
    const seatCents = seatPrice(direction.trayecto.fareUsdCents, request);
    const baseCents = seatCents * (request.exclusiveRide ? WHOLE_VEHICLE_SEATS : request.partySize);
    const surcharge = this.timeSurcharge ? SURCHARGE_PERCENT : 0;
    const corridorCents = baseCents + percentOf(baseCents, surcharge);
    const fare: RideFare = {
      totalUsd: usd(corridorCents + pickupCents + dropoffCents),
      totalVes: ves(corridorCents + pickupCents + dropoffCents),
      exchangeRate: EXCHANGE_RATE,
      corridorUsd: usd(corridorCents),
      baseFarePerSeatUsd: usd(seatCents),
      pickupExtraUsd: usd(pickupCents),
      dropoffExtraUsd: usd(dropoffCents),
      directExtraUsd: usd(pickupCents + dropoffCents),
      timeSurchargePercent: surcharge,
      timeSurchargeKind: this.timeSurcharge ?? null,
    };

    const running = unitsInSight(world, direction.trayecto.id);
    const chosen = vehicleFor(world, request, corridor, running);
    const isForOne = isAimed(request) || isAutomatic(request);
    if (scheduledAt === null && (running.length === 0 || (isForOne && !chosen))) {
      const status = running.length === 0 ? 'NO_LIVE_UNITS' : 'WAITING_COMPATIBLE_UNIT';
      return noUnit('Ninguna unidad compatible está disponible ahora.', status, fare);
    }

    const foot = placeAt(pickup.point);
    const walk = walkBetween(origin, pickup.point);
    const meetingPoint = isFetched ? origin : foot;
    const quote: Quote = {
      id: newId(run ? 'demo-quote' : 'cotizacion'),
      accountId: account.id,
      expiresAt: world.clock.now() + QUOTE_MS,
      scheduledAt,
      runId: run?.id ?? null,
      wishes: {
        origin,
        destination: destination ?? { label: request.destinationLabel || 'Parada libre' },
        meetingPoint,
        corridorDropoff: destination && !isBrought ? dropoff.point : null,
        routeId: direction.trayecto.id,
        direction: direction.direction,
        partySize: request.partySize,
        exclusive: request.exclusiveRide ?? false,
        comfort: request.comfortPreference ?? 'ANY',
        pickupMode: isFetched ? 'AUTO_DETOUR' : 'WALK_TO_PICKUP',
        arrivalMode: isBrought ? 'DIRECT_DESTINATION' : 'CORRIDOR',
        fareUsdCents: corridorCents,
        extraUsdCents: pickupCents + dropoffCents,
        ...(this.timeSurcharge && {
          timeSurcharge: { kind: this.timeSurcharge, percent: surcharge },
        }),
        aimedUnitId: isForOne && chosen ? chosen.unit.id : null,
        isAutomatic: isAutomatic(request),
        exchangeRate: EXCHANGE_RATE,
      },
    };
    this.#keep(quote);

    const next = chosen ?? nearestOf(world, running, corridor);
    const seconds = next && secondsTo(world, next, origin);
    const eta = typeof seconds === 'number' ? { vehicleEtaMinutes: wholeMinutes(seconds) } : {};
    const { id, code, name } = direction.trayecto;
    return {
      available: true,
      coverageAvailable: true,
      quoteId: quote.id,
      demo: run !== undefined,
      fare,
      quote: { fare, expiresAt: iso(quote.expiresAt), pricingVersion: PRICING },
      quickTarget: {
        unitId: request.quickUnitId,
        journeyId: request.quickJourneyId,
        targetZoneId: request.quickTargetZoneId ?? request.automaticTargetZoneId,
        flexibleDropoff: destination === null,
      },
      ...(isAutomatic(request) &&
        chosen && {
          automaticSelection: { unitId: chosen.unit.id, journeyId: chosen.journeyId },
        }),
      pickupChoiceRequired: pickup.offMeters > ON_LINE_METERS && isWhole,
      pickupOptions: [
        {
          mode: 'WALK_TO_PICKUP',
          available: true,
          ...walk,
          ...NO_DETOUR,
          ...eta,
          meetingPoint: foot,
        },
        { ...detourOption('AUTO_DETOUR', toPickup, origin, isWhole), ...eta },
      ],
      destinationOptions: dropoffOptions(corridor, destination, toDropoff),
      pickupMeetingLat: meetingPoint.lat,
      pickupMeetingLng: meetingPoint.lng,
      pickupCorridorLat: pickup.point.lat,
      pickupCorridorLng: pickup.point.lng,
      pickupAccessMeters: Math.round(pickup.offMeters),
      pickupWalkMeters: isFetched ? 0 : walk.walkDistanceMeters,
      pickupWalkMinutes: isFetched ? 0 : walk.walkDurationMinutes,
      pickupDetourMeters: isFetched ? Math.round(toPickup.meters) : 0,
      dropoffAccessMeters: Math.round(dropoff.offMeters),
      compatibleRoute: { id, code, name, polyline: direction.polyline },
      ...(isForOne && chosen && { selectedVehicle: selectedVehicle(world, chosen) }),
    };
  }

  #keep(quote: Quote): void {
    const now = this.world.clock.now();
    for (const { id, expiresAt } of this.#quotes.values()) {
      if (expiresAt <= now) this.#quotes.delete(id);
    }
    this.#quotes.set(quote.id, quote);
  }
}

const isAimed = ({ quickUnitId }: Request) => quickUnitId !== undefined;
const isAutomatic = ({ automaticRouteId }: Request) => automaticRouteId !== undefined;

function destinationOf(request: Request): Place | null {
  const { destinationLat: lat, destinationLng: lng, destinationLabel: label = '' } = request;
  if (request.flexibleDropoff || lat === undefined || lng === undefined) return null;
  return { lat, lng, label };
}

interface Trip {
  origin: Point;
  destination: Place | null;
  run: DemoRun | undefined;
}

function corridorFor(
  world: World,
  request: Request,
  { origin, destination, run }: Trip,
): Corridor | null | 'GONE' {
  if (request.quickUnitId) {
    const unit = world.units.get(request.quickUnitId);
    const sighting = unit && sightOf(world, unit);
    return sighting ? corridorOn(sighting.direction, origin, destination) : 'GONE';
  }
  if (request.automaticRouteId) {
    const zoneId = request.automaticTargetZoneId;
    const direction = run
      ? demoDirections(run).find((each) => [each.id, demoZoneId(each)].includes(zoneId ?? ''))
      : directionToZone(zoneId);
    const isMeant = direction?.trayecto.id === request.automaticRouteId;
    return isMeant ? corridorOn(direction, origin, destination) : null;
  }
  return bestCorridor(run ? demoDirections(run) : DIRECTIONS, origin, destination);
}

/** For one seat; with air half as much again. */
const seatPrice = (cents: number, { comfortPreference }: Request) =>
  comfortPreference === 'AIR' ? percentOf(cents, AIR_PERCENT) : cents;

/** The vehicle that the passenger chose, or for the automatic request the first to come. */
function vehicleFor(
  world: World,
  request: Request,
  corridor: Corridor,
  running: Sighting[],
): Sighting | undefined {
  const { partySize, exclusiveRide, comfortPreference: comfort = 'ANY' } = request;
  const fitting = running.filter((sighting) => {
    const { unit, isQuick, seatsAvailable, capacity, hasAir } = sighting;
    if (request.quickUnitId && unit.id !== request.quickUnitId) return false;
    if (request.automaticExcludeUnitId === unit.id) return false;
    if (comfort !== 'ANY' && (comfort === 'AIR') !== hasAir) return false;
    return isQuick && seatsAvailable >= (exclusiveRide ? capacity : partySize);
  });
  return nearestOf(world, fitting, corridor);
}

function nearestOf(world: World, units: Sighting[], { direction, pickup }: Corridor) {
  return units
    .filter((sighting) => sighting.direction.id === direction.id)
    .map((sighting) => ({ sighting, seconds: secondsTo(world, sighting, pickup.point) }))
    .filter(({ seconds }) => seconds !== null)
    .toSorted((a, b) => (a.seconds ?? 0) - (b.seconds ?? 0))[0]?.sighting;
}

function noUnit(
  message: string,
  availabilityStatus: 'NO_LIVE_UNITS' | 'WAITING_COMPATIBLE_UNIT' = 'WAITING_COMPATIBLE_UNIT',
  fare?: RideFare,
): RideQuote {
  const answer = { available: false, code: 'NO_COMPATIBLE_UNIT', coverageAvailable: true } as const;
  return { ...answer, availabilityStatus, message, ...(fare && { fare }) };
}

const NO_DETOUR = { detourMeters: 0, detourMinutes: 0, extraUsd: 0 };
const NO_WALK = { walkDistanceMeters: 0, walkDurationMinutes: 0 };

function walkBetween(from: Point, to: Point) {
  const { meters, seconds } = walkingWay(from, to);
  if (meters <= ON_LINE_METERS) return NO_WALK;
  return { walkDistanceMeters: Math.round(meters), walkDurationMinutes: wholeMinutes(seconds) };
}

function detourOption(
  mode: QuoteOption['mode'],
  { offMeters, meters, seconds, cents }: Detour,
  meetingPoint: Place,
  isAllowed = true,
): QuoteOption {
  const isNear = offMeters <= DETOUR_METERS;
  const reason = isAllowed ? 'DETOUR_LIMIT' : 'EXCLUSIVE_PICKUP_REQUIRED';
  return {
    mode,
    available: isAllowed && isNear,
    ...(!(isAllowed && isNear) && { reason }),
    ...NO_WALK,
    detourMeters: Math.round(meters),
    detourMinutes: wholeMinutes(seconds),
    extraUsd: usd(cents),
    meetingPoint,
  };
}

function dropoffOptions(
  { dropoff }: Corridor,
  destination: Place | null,
  detour: Detour | null,
): [QuoteOption, QuoteOption] {
  const foot = placeAt(dropoff.point);
  const walk = destination ? walkBetween(dropoff.point, destination) : NO_WALK;
  const none = { offMeters: 0, meters: 0, seconds: 0, cents: 0 };
  return [
    { mode: 'CORRIDOR', available: true, ...walk, ...NO_DETOUR, meetingPoint: foot },
    detourOption('DIRECT_DESTINATION', detour ?? none, destination ?? foot),
  ];
}

const selectedVehicle = (world: World, { unit, seatsAvailable, direction, hasAir }: Sighting) => ({
  driverName: world.accounts.get(unit.driverId)?.name ?? '',
  unit: { code: unit.code, availableSeats: seatsAvailable },
  targetZone: { name: direction.toward },
  airConditioningEnabled: hasAir,
});
