import { arrivalMinutes } from '@/domain/arrival';
import type { Place, Point } from '@/domain/geometry';
import type { QuoteOption, RideFare, RideQuote } from '@/domain/rides';

import { iso } from '../clock';
import { usd } from '../ledger/money';
import { placeAt } from '../maps/places';
import type { Detour } from '../rides/detour';
import { walkingWay, wholeMinutes } from '../town/roads';
import type { TownDirection } from '../town/trayectos';
import { secondsUntil } from '../tracking/coming';
import type { Sighting } from '../tracking/sight';
import type { World } from '../world';
import { isNearLine } from './plan';
import type { Plan } from './plan';
import type { Quote } from './quote';
import { isAimed, isAutomatic } from './quoteRequest';
import type { QuoteRequest } from './quoteRequest';

const ON_LINE_METERS = 25;
const PRICING = 'KELTO_FLAT_V25_1';
/** From here on, passengers should know how far they walk after the ride before they set out. */
const LONG_WALK_MINUTES = 10;

interface Offered {
  request: QuoteRequest;
  plan: Plan;
  quote: Quote;
  fare: RideFare;
  /** The vehicle that the passenger chose, or that an automatic request found. */
  chosen: Sighting | undefined;
  /** The vehicle whose arrival time is shown. */
  next: Sighting | undefined;
}

/** A quote as the passenger's screens see it. */
export function quoteRecord(
  world: World,
  { request, plan, quote, fare, chosen, next }: Offered,
): RideQuote {
  const { corridor, isWhole, isFetched, toPickup } = plan;
  const { origin, destination, direction, pickup } = corridor;
  const { meetingPoint } = quote.wishes;
  const walk = walkBetween(origin, pickup.point);
  const seconds = next && secondsUntil(world, next, { direction, point: origin });
  const { id, code, name } = direction.trayecto;
  return {
    available: true,
    coverageAvailable: true,
    ...(quote.wishes.isUncertain && { availabilityStatus: 'WAITING_COMPATIBLE_UNIT' }),
    quoteId: quote.id,
    demo: quote.runId !== null,
    fare,
    quote: { fare, expiresAt: iso(quote.expiresAt), pricingVersion: PRICING },
    quickTarget: {
      unitId: request.quickUnitId,
      journeyId: request.quickJourneyId,
      targetZoneId: request.quickTargetZoneId ?? request.automaticTargetZoneId,
      flexibleDropoff: destination === null,
    },
    ...(isAutomatic(request) &&
      chosen && { automaticSelection: { unitId: chosen.unit.id, journeyId: chosen.journeyId } }),
    pickupChoiceRequired: pickup.offMeters > ON_LINE_METERS && isWhole,
    pickupOptions: pickupOptions(
      plan,
      typeof seconds === 'number' ? { vehicleEtaMinutes: arrivalMinutes(seconds) } : {},
    ),
    pickupMeetingLat: meetingPoint.lat,
    pickupMeetingLng: meetingPoint.lng,
    pickupCorridorLat: pickup.point.lat,
    pickupCorridorLng: pickup.point.lng,
    pickupAccessMeters: Math.round(pickup.offMeters),
    pickupWalkMeters: isFetched ? 0 : walk.walkDistanceMeters,
    pickupWalkMinutes: isFetched ? 0 : walk.walkDurationMinutes,
    pickupDetourMeters: isFetched ? Math.round(toPickup.meters) : 0,
    ...dropoffFields(plan),
    compatibleRoute: { id, code, name, polyline: direction.polyline },
    ...(chosen && { selectedVehicle: selectedVehicle(world, chosen, direction) }),
  };
}

/**
 * The answer if no vehicle comes now, or not the chosen one. The price may be known anyway. Only
 * set `availabilityStatus` if no other vehicle could take the passenger.
 */
export const noUnit = (
  message: string,
  known: Pick<Extract<RideQuote, { available: false }>, 'availabilityStatus' | 'fare'> = {},
): RideQuote => ({
  available: false,
  code: 'NO_COMPATIBLE_UNIT',
  coverageAvailable: true,
  message,
  ...known,
});

/**
 * The answer if the passenger has to walk to the meeting point before they request a vehicle,
 * because all suitable ones would leave without them. They can still have the vehicle come to them,
 * if they take all of it.
 */
export function passesTooSoon(
  request: QuoteRequest,
  plan: Plan,
  fare: RideFare,
  seconds: number,
): RideQuote {
  const vehicleEtaMinutes = Math.max(1, arrivalMinutes(seconds));
  const reason = 'WALK_TIMING';
  const [walk, toTheDoor] = pickupOptions(plan, { available: false, reason, vehicleEtaMinutes });
  // The passenger can be there before a vehicle that still has to turn, and request it then.
  const isInTime = walk.walkDurationMinutes < vehicleEtaMinutes;
  // In whole minutes, a walk that takes too long may seem short enough.
  const least = isInTime ? 0 : vehicleEtaMinutes + 1;
  const walkDurationMinutes = Math.max(walk.walkDurationMinutes, least);
  const which = isInTime ? 'pídelo' : 'pide el siguiente';
  // Name the trayecto, because the home's map may show another one.
  const place = `${plan.foot.label} (${plan.corridor.direction.trayecto.code})`;
  const [vehicle, advice] = isAimed(request)
    ? ['Ese vehículo', 'Elige otro.']
    : ['El próximo Kelto', `Acércate a ${place} y ${which} desde allí.`];
  const choice = toTheDoor.available ? ' O elige “Kelto viene por mí”.' : '';
  const dropoff = dropoffFields(plan);
  const minutesAfter = plan.isBrought ? 0 : dropoff.destinationOptions[0].walkDurationMinutes;
  const isFar = !isAimed(request) && minutesAfter >= LONG_WALK_MINUTES;
  const afterwards = isFar ? `, y ${minutesAfter} más al bajar` : '';
  return {
    available: false,
    code: reason,
    coverageAvailable: true,
    message: `${vehicle} pasa en ${vehicleEtaMinutes} min y tú necesitas ${walkDurationMinutes} a pie${afterwards}. ${advice}${choice}`,
    fare,
    pickupOptions: [{ ...walk, walkDurationMinutes }, toTheDoor],
    ...dropoff,
  };
}

const NO_DETOUR = { detourMeters: 0, detourMinutes: 0, extraUsd: 0 };
const NO_WALK = { walkDistanceMeters: 0, walkDurationMinutes: 0 };

export function walkBetween(from: Point, to: Point) {
  const { meters, seconds } = walkingWay(from, to);
  if (meters <= ON_LINE_METERS) return NO_WALK;
  return { walkDistanceMeters: Math.round(meters), walkDurationMinutes: wholeMinutes(seconds) };
}

function pickupOptions(
  { corridor, foot, isWhole, toPickup }: Plan,
  onFoot: Pick<QuoteOption, 'vehicleEtaMinutes'> &
    Partial<Pick<QuoteOption, 'available' | 'reason'>>,
): [QuoteOption, QuoteOption] {
  const { origin, pickup } = corridor;
  const walk = { ...walkBetween(origin, pickup.point), ...NO_DETOUR, meetingPoint: foot };
  const { vehicleEtaMinutes } = onFoot;
  return [
    { mode: 'WALK_TO_PICKUP', available: true, ...walk, ...onFoot },
    {
      ...detourOption('AUTO_DETOUR', toPickup, origin, isWhole),
      ...(vehicleEtaMinutes !== undefined && { vehicleEtaMinutes }),
    },
  ];
}

function detourOption(
  mode: QuoteOption['mode'],
  detour: Detour,
  meetingPoint: Place,
  isAllowed = true,
): QuoteOption {
  const isNear = isNearLine(detour);
  const reason = isAllowed ? 'DETOUR_LIMIT' : 'EXCLUSIVE_PICKUP_REQUIRED';
  return {
    mode,
    available: isAllowed && isNear,
    ...(!(isAllowed && isNear) && { reason }),
    ...NO_WALK,
    detourMeters: Math.round(detour.meters),
    detourMinutes: wholeMinutes(detour.seconds),
    extraUsd: usd(detour.cents),
    meetingPoint,
  };
}

/** Where the passenger can get off, and how far they walk from there. */
function dropoffFields({
  corridor,
  toDropoff,
}: Plan): Pick<
  Extract<RideQuote, { available: true }>,
  'destinationOptions' | 'dropoffAccessMeters'
> {
  const { dropoff, destination } = corridor;
  const foot = placeAt(dropoff.point);
  const walk = destination ? walkBetween(dropoff.point, destination) : NO_WALK;
  const none = { offMeters: 0, meters: 0, seconds: 0, cents: 0 };
  return {
    dropoffAccessMeters: Math.round(dropoff.offMeters),
    destinationOptions: [
      { mode: 'CORRIDOR', available: true, ...walk, ...NO_DETOUR, meetingPoint: foot },
      detourOption('DIRECT_DESTINATION', toDropoff ?? none, destination ?? foot),
    ],
  };
}

const selectedVehicle = (
  world: World,
  { unit, seatsAvailable, hasAir }: Sighting,
  direction: TownDirection,
) => ({
  driverName: world.accounts.get(unit.driverId)?.name ?? '',
  unit: { code: unit.code, availableSeats: seatsAvailable },
  targetZone: { name: direction.toward },
  airConditioningEnabled: hasAir,
});
