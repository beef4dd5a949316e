import { demoRunOf, townsOf } from '../demo/demoRuns';
import { notFound } from '../refusal';
import type { World } from '../world';
import type { Ride } from './ride';

/** A passenger's ride, and where it happens: a trial run has a town to itself. */
export interface OwnRide {
  town: World;
  ride: Ride;
}

const find = (world: World, passengerId: string, ridesIn: (town: World) => readonly Ride[]) =>
  townsOf(world, passengerId).flatMap((town): OwnRide[] =>
    ridesIn(town).map((ride) => ({ town, ride })),
  )[0];

/** Searching, matched or aboard: the one that a passenger can have at a time. */
export const liveRideOf = (world: World, passengerId: string): OwnRide | undefined =>
  find(world, passengerId, (town) => town.liveRidesOfPassenger(passengerId));

export const rideOfQuote = (world: World, passengerId: string, id: string): OwnRide | undefined =>
  find(world, passengerId, (town) =>
    town.ridesOfPassenger(passengerId).filter(({ quoteId }) => quoteId === id),
  );

/** Somebody else's ride doesn't exist for the caller. */
export function ownRide(world: World, passengerId: string, id: string): OwnRide {
  const found = find(world, passengerId, (town) => {
    const ride = town.rides.get(id);
    return ride?.passengerId === passengerId ? [ride] : [];
  });
  if (found) return found;
  throw notFound('No encontramos ese viaje.');
}

/** Finds the ride of a finished trial run, too: its town is gone, and the ride can only be read. */
export function knownRide(world: World, passengerId: string, id: string): OwnRide {
  const past = world.pastDemoRides.get(id);
  const isOver = past?.trial?.runId !== demoRunOf(world, passengerId)?.id;
  if (past?.passengerId === passengerId && isOver) return { town: world, ride: past };
  return ownRide(world, passengerId, id);
}
