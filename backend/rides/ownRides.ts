import { demoRunOf, townsOf } from '../demo/demoRuns';
import { notFound } from '../refusal';
import type { World } from '../world';
import type { Ride } from './ride';

/** A passenger's ride and the town in which it takes place. Each trial run has its own town. */
export interface OwnRide {
  town: World;
  ride: Ride;
}

const find = (world: World, passengerId: string, ridesIn: (town: World) => readonly Ride[]) =>
  townsOf(world, passengerId).flatMap((town): OwnRide[] =>
    ridesIn(town).map((ride) => ({ town, ride })),
  )[0];

/** The passenger's ride that is searching, matched or under way. There is only one at a time. */
export const liveRideOf = (world: World, passengerId: string): OwnRide | undefined =>
  find(world, passengerId, (town) => town.liveRidesOfPassenger(passengerId));

export const rideOfQuote = (world: World, passengerId: string, id: string): OwnRide | undefined =>
  find(world, passengerId, (town) =>
    town.ridesOfPassenger(passengerId).filter(({ quoteId }) => quoteId === id),
  );

/** For the caller, other people's rides don't exist. */
export function ownRide(world: World, passengerId: string, id: string): OwnRide {
  const found = find(world, passengerId, (town) => {
    const ride = town.rides.get(id);
    return ride?.passengerId === passengerId ? [ride] : [];
  });
  if (found) return found;
  throw notFound('No encontramos ese viaje.');
}

/**
 * Also finds a ride of a trial run that is over. Its town no longer exists, so the ride can only be
 * read.
 */
export function knownRide(world: World, passengerId: string, id: string): OwnRide {
  const past = world.pastDemoRides.get(id);
  const isOver = past?.trial?.runId !== demoRunOf(world, passengerId)?.id;
  if (past?.passengerId === passengerId && isOver) return { town: world, ride: past };
  return ownRide(world, passengerId, id);
}
