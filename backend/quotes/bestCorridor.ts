import type { PlaceOnLine } from '@/domain/geometry';

import { townPace } from '../town/townLife';
import type { TownDirection } from '../town/trayectos';
import { walkSecondsOf } from '../tracking/reach';
import type { Sighting } from '../tracking/sight';
import { isServed } from '../units/workdays';
import type { World } from '../world';
import type { QuoteRequest } from './quoteRequest';
import { secondsToBoard, vehicleFor } from './vehicles';

/**
 * Chooses between the directions that pass both places of a trip. Passengers want to arrive soon,
 * but they don't like to walk far or to pay much more for that. So everything counts in seconds.
 */

/** Metres per second, as the crow flies. */
const WALKING_PACE = 1;
/** How much a second on foot counts. Many passengers prefer to wait for a vehicle near their door. */
const WALKING_WEIGHT = 2;
/** A trayecto that costs 15 cents more has to save two and a half minutes. */
const SECONDS_PER_CENT = 10;
/** The longest wait for a trayecto with vehicles. A search for one that isn't coming yet lasts as long. */
const LONGEST_WAIT_SECONDS = 15 * 60;
/**
 * Without vehicles, a trayecto can't be requested, so almost any other is better. The same is true
 * for a later ride if nobody works there.
 */
const NO_VEHICLES_SECONDS = 60 * 60;
/**
 * What it counts if no vehicle is coming that the passenger can reach from where they are. They would
 * have to walk to the meeting point first, or search without knowing whether one comes.
 */
const NONE_COMING_SECONDS = 10 * 60;
/**
 * How much better another trayecto must be than the one that the passenger is looking at. The app
 * asks for the price again by itself, and each vehicle that passes changes the order.
 */
const SWITCH_SECONDS = 5 * 60;

/** Where a passenger gets on and off along one direction. */
export interface Passage {
  direction: TownDirection;
  pickup: PlaceOnLine;
  /** With a free drop-off, this is the end of the line. */
  dropoff: PlaceOnLine;
}

export interface Shown {
  directionId: string;
  /** Whether the passenger has chosen another comfort or number of seats since. */
  hasNewOptions: boolean;
}

/** What the choice depends on, besides the request. */
export interface Moment {
  /** The vehicles that may come. Null for a later ride, for which they don't count. */
  running: readonly Sighting[] | null;
  /** What the passenger is looking at, if they ask for the same trip again. */
  shown: Shown | undefined;
}

export function bestCorridor<Corridor extends Passage>(
  world: World,
  corridors: readonly Corridor[],
  request: QuoteRequest,
  moment: Moment,
): Corridor | null {
  const [best] = corridors
    .map((corridor) => ({ corridor, cost: costOf(world, corridor, request, moment) }))
    .toSorted((a, b) => a.cost - b.cost);
  return best?.corridor ?? null;
}

function costOf(
  world: World,
  { direction, pickup, dropoff }: Passage,
  request: QuoteRequest,
  moment: Moment,
): number {
  const walkSeconds = pickup.offMeters / WALKING_PACE;
  return (
    boardingCost(world, { direction, pickup }, request, moment) +
    (WALKING_WEIGHT - 1) * walkSeconds +
    (dropoff.alongMeters - pickup.alongMeters) / townPace(world.life) +
    (WALKING_WEIGHT * dropoff.offMeters) / WALKING_PACE +
    SECONDS_PER_CENT * direction.trayecto.fareUsdCents
  );
}

/** Seconds until the passenger gets on, and what it counts if no vehicle is coming. */
function boardingCost(
  world: World,
  { direction, pickup }: Pick<Passage, 'direction' | 'pickup'>,
  request: QuoteRequest,
  { running, shown }: Moment,
): number {
  const onFootSeconds = pickup.offMeters / WALKING_PACE;
  if (!running) {
    return onFootSeconds + (isServed(world, direction.trayecto.id) ? 0 : NO_VEHICLES_SECONDS);
  }
  const onLine = running.filter((sighting) => sighting.direction.trayecto === direction.trayecto);
  if (onLine.length === 0) return NO_VEHICLES_SECONDS;
  const { originLat: lat, originLng: lng, originLabel: label } = request;
  const meetingPoint = { ...pickup.point, label: '' };
  const wishes = {
    partySize: request.partySize,
    exclusive: request.exclusiveRide ?? false,
    comfort: request.comfortPreference ?? 'ANY',
    pickupMode: request.pickupMode ?? 'WALK_TO_PICKUP',
    origin: { lat, lng, label },
    meetingPoint,
    isAutomatic: false,
  };
  const walkSeconds = walkSecondsOf(world, wishes);
  const waiting = { ...wishes, direction, point: meetingPoint, walkSeconds };
  const seconds = secondsToBoard(world, onLine, waiting) ?? Infinity;
  const next = vehicleFor(world, onLine, { direction, wishes, walkSeconds });
  // The vehicle of the trayecto on the screen may have just passed. As long as the passenger can still
  // request another one there, that alone is no reason to show them another meeting point. But with
  // new options, the trayecto only stays if a vehicle that suits them is coming.
  const isKept =
    direction.id === shown?.directionId && (!shown.hasNewOptions || next?.isInReach === true);
  const isUnlikely = next ? !next.isInReach : !isKept;
  const soonest = Math.max(onFootSeconds, Math.min(seconds, LONGEST_WAIT_SECONDS));
  // Even after a long walk, the passenger still has to ask for a vehicle.
  return soonest + (isUnlikely ? NONE_COMING_SECONDS : 0) - (isKept ? SWITCH_SECONDS : 0);
}
