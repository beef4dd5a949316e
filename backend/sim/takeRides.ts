import { besideMeters, distanceMeters } from '@/domain/geometry';

import { searcherOf } from '../journeys/asking';
import { takesOthers } from '../reservations/reservation';
import { aimOf, giveUpAim, othersFrom } from '../rides/aim';
import type { Ride } from '../rides/ride';
import { matchRide } from '../rides/rides';
import { metersUntil } from '../town/onLine';
import { townPace, waitMs } from '../town/townLife';
import { DIRECTIONS } from '../town/trayectos';
import { isInReach, waitFor } from '../tracking/reach';
import { sightOf } from '../tracking/sight';
import type { World } from '../world';
import { placeOf } from './driving';
import { freeSeats, hasRoomFor, seatsFor, seatsLeft } from './seats';
import type { Vehicle } from './vehicle';

const ANSWER_SECONDS = 6;
const REAL_DRIVER_SECONDS = 45;
/**
 * A vehicle that the passenger has chosen comes back for them if it has passed them by no more than
 * this.
 */
const JUST_PAST_METERS = 200;

/** If no vehicle is on its way to the passenger after this time, an empty one turns round. */
const TURN_SECONDS = 30;

/**
 * Simulated drivers take real passengers' rides, unless the passenger asked for a real driver's
 * vehicle. Rides that are offered to real drivers are left to them for longer.
 */
export function takeRides(world: World): void {
  for (const { id } of DIRECTIONS) {
    for (const ride of world.searchingRides(id)) {
      if (!isUpToTheTown(world, ride)) continue;
      const vehicle = vehicleFor(world, ride);
      if (!vehicle) {
        if (isAskedInVain(world, ride)) giveUpAim(world, ride);
        continue;
      }
      matchRide(world, ride, vehicle.unit, vehicle.journeyId);
      // The vehicle's invented passengers, who have no accounts, give up the seats that this ride
      // needs.
      vehicle.seatsTaken = Math.min(vehicle.seatsTaken, seatsLeft(world, vehicle));
    }
  }
}

function isUpToTheTown(world: World, ride: Ride): boolean {
  if (world.accounts.get(ride.passengerId)?.isSimulated) return false;
  const aim = aimOf(world, ride);
  if (aim && !world.vehicles.has(aim)) return false;
  const isOffered = [...world.journeyMoments.values()].some(({ offers }) =>
    offers.some(({ rideId }) => rideId === ride.id),
  );
  const wait = isOffered ? REAL_DRIVER_SECONDS : ANSWER_SECONDS;
  const since = aim ? ride.createdAt : othersFrom(world, ride);
  return world.clock.now() - since >= waitMs(world.life, wait);
}

/**
 * Whether the passenger waits in vain for the chosen vehicle, because it can't take the ride. A
 * reserved one still comes if the passenger accepts no other driver.
 */
function isAskedInVain(world: World, ride: Ride): boolean {
  const asked = ride.isAutomatic ? undefined : world.vehicles.get(ride.aimedUnitId ?? '');
  if (!asked) return false;
  const [reservation] = world.reservationsOfRide(ride.id);
  if (!reservation) return !hasRoomFor(world, asked, ride);
  return takesOthers(reservation) && world.clock.now() >= othersFrom(world, ride);
}

/**
 * The vehicle that the passenger chose or, without a choice, the nearest one that fits and that
 * they can reach.
 */
export function vehicleFor(world: World, ride: Ride): Vehicle | undefined {
  const aim = aimOf(world, ride);
  const fitting = [...world.vehicles.values()]
    .filter(({ direction: { trayecto } }) => trayecto.id === ride.routeId)
    .filter(({ unit }) => !aim || unit.id === aim)
    .filter((vehicle) => hasRoomFor(world, vehicle, ride));
  const promised = world.reservationsOfRide(ride.id).length > 0 && world.vehicles.get(aim ?? '');
  // A reserved vehicle comes from anywhere, as soon as its other rides leave enough seats.
  if (promised)
    return seatsFor(ride, promised) <= seatsLeft(world, promised) ? promised : undefined;
  const nearest = nearestOnItsWay(world, ride, fitting);
  const mayTurn = world.clock.now() - ride.createdAt >= waitMs(world.life, TURN_SECONDS);
  return nearest ?? (mayTurn ? nearestToTurn(world, ride, fitting) : undefined);
}

function nearestOnItsWay(
  world: World,
  ride: Ride,
  vehicles: readonly Vehicle[],
): Vehicle | undefined {
  const walker = searcherOf(world, ride);
  if (!walker) return undefined;
  const aim = aimOf(world, ride);
  return vehicles
    .filter((vehicle) => vehicle.direction.id === walker.direction.id && !vehicle.restsUntil)
    .map((vehicle) => ({
      vehicle,
      ahead: metersUntil(vehicle.direction.line, vehicle.along, ride.meetingPoint),
    }))
    .filter(({ vehicle: { unit }, ahead }) => {
      if (aim) return ahead >= -JUST_PAST_METERS;
      const sighting = sightOf(world, unit);
      const hasPassed = ahead < -besideMeters(sighting?.fix.speed);
      return sighting && !hasPassed && isInReach(waitFor(world, sighting, walker));
    })
    .toSorted((a, b) => a.ahead - b.ahead)[0]?.vehicle;
}

/** The nearest vehicle without passengers, which turns back for the ride from wherever it is. */
function nearestToTurn(
  world: World,
  ride: Ride,
  vehicles: readonly Vehicle[],
): Vehicle | undefined {
  const walker = searcherOf(world, ride);
  const metersTo = (vehicle: Vehicle) => distanceMeters(placeOf(vehicle), ride.meetingPoint);
  const canReach = (vehicle: Vehicle) =>
    walker && isInReach(walker.walkSeconds - metersTo(vehicle) / townPace(world.life));
  return vehicles
    .filter((vehicle) => freeSeats(world, vehicle) === vehicle.unit.capacity)
    .filter((vehicle) => aimOf(world, ride) || canReach(vehicle))
    .toSorted((a, b) => metersTo(a) - metersTo(b))[0];
}
