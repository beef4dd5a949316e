import type { DemoSession } from '@/domain/rides';

import { newId } from '../ids';
import { followVehicle } from '../rides/approach';
import { isRideEvent } from '../rides/rideNews';
import { isLive } from '../rides/rides';
import { attend } from '../sim/attend';
import { takeRides } from '../sim/takeRides';
import type { Vehicle } from '../sim/vehicle';
import { Journal } from '../store/journal';
import { TRAYECTOS } from '../town/trayectos';
import type { TownDirection } from '../town/trayectos';
import { World } from '../world';
import type { DemoRun } from '../world';
import { addVehicles, demoDirections } from './demoFleet';
import { demoRunOf, endDemoRun } from './demoRuns';

const TICK_MS = 1000;
/**
 * A vehicle only starts again once the other one of its direction is this far ahead, as a share of
 * the line's length.
 */
const APART = 0.4;

type Wanted = Pick<DemoSession, 'scope' | 'direction'> &
  Partial<Pick<DemoSession, 'presentation'>> & { minutes: number };

/** Starts a trial run, which replaces the account's previous one. */
export function openDemoRun(world: World, accountId: string, wanted: Wanted): DemoRun {
  const [trayecto] = TRAYECTOS;
  if (!trayecto) throw new Error('The town has no trayecto');
  const { minutes, scope, direction } = wanted;
  // A public run shows its vehicles beside real ones, so it can't hide that it is a trial.
  const presentation = scope === 'INDIVIDUAL' && wanted.presentation === true;
  const startedAt = world.clock.now();
  const id = newId('demo');
  const run: DemoRun = {
    scope,
    direction,
    presentation,
    id,
    accountId,
    trayecto,
    startedAt,
    expiresAt: startedAt + minutes * 60_000,
    town: new World(world.clock, Journal.forNothing(), world.life, world.exchangeRate, {
      runId: id,
      presentation,
    }),
  };
  world.demoRuns.set(accountId, run);
  bringToLife(world, run);
  return run;
}

/**
 * Makes the run's drivers and vehicles act like those of the simulated town, until the run ends.
 */
function bringToLife(world: World, run: DemoRun): void {
  const { town, accountId } = run;
  const isOn = () => demoRunOf(world, accountId) === run;
  town.onEvent((event) => {
    if (!isOn() || !isRideEvent(event)) return;
    const { ride } = event;
    if (event.type === 'ride-changed' && !isLive(ride)) world.pastDemoRides.add(ride);
    world.raise({ type: 'demo-ride-event', event });
  });

  const fleet = demoDirections(run).map((direction) => ({
    direction,
    vehicles: addVehicles(town, direction),
  }));
  const tick = () => {
    takeRides(town);
    for (const { direction, vehicles } of fleet) {
      for (const vehicle of vehicles) move(town, vehicle);
      beginAgain(direction, vehicles);
    }
  };
  tick();
  const stop = world.clock.every(TICK_MS, () => {
    if (isOn()) return tick();
    if (world.demoRuns.get(accountId) === run) endDemoRun(world, accountId);
    return stop();
  });
}

function move(town: World, vehicle: Vehicle): void {
  attend(town, vehicle);
  const fix = town.fixes.get(vehicle.unit.id);
  if (fix) followVehicle(town, vehicle.unit, fix);
}

/**
 * Sends a vehicle that has reached the end of its line back to the start, once the other one is far
 * enough ahead.
 */
function beginAgain(direction: TownDirection, vehicles: Vehicle[]): void {
  for (const vehicle of vehicles.filter(({ restsUntil }) => restsUntil !== null)) {
    const isApart = vehicles.every(
      (other) => other === vehicle || other.along >= APART * direction.lengthMeters,
    );
    Object.assign(
      vehicle,
      isApart ? { direction, along: 0, restsUntil: null } : { restsUntil: Infinity },
    );
  }
}
