import { journeyOf } from '../journeys/journeys';
import { unlessRefused } from '../refusal';
import { followVehicle } from '../rides/approach';
import { rateDriver } from '../rides/tripWishes';
import type { TownLife } from '../town/townLife';
import { DIRECTIONS } from '../town/trayectos';
import { forgetTownView } from '../tracking/townView';
import type { Unit } from '../units/unit';
import type { World } from '../world';
import { keepAgenda } from './agenda';
import { attend } from './attend';
import { inTurn, simulatedUnit } from './drivers';
import { newVehicle } from './driving';
import { rideAlong } from './passengers';
import { askDriver, firstRequests } from './requests';
import type { Requests } from './requests';
import { takeRides } from './takeRides';
import type { Vehicle } from './vehicle';
import { Waits } from './waits';

const TICK_MS = 1000;
/** Each vehicle's position is sent out every third second. */
const TELL_EVERY = 3;

/** Brings the town to life, so that one person alone can see everything work. */
export class Simulation {
  #stop: (() => void) | null = null;
  #ticks = 0;
  readonly #requests = new Map<string, Requests>();
  readonly #waits: Waits;
  readonly #appointments: Waits;

  constructor(private readonly world: World) {
    this.#waits = new Waits(world);
    this.#appointments = new Waits(world);
    world.onEvent((event) => {
      if (event.type !== 'ride-completed') return;
      const { ride } = event;
      const isOurs = world.accounts.get(ride.passengerId)?.isSimulated;
      if (isOurs) rateDriver(world, ride, 4 + (ride.partySize % 2), '');
    });
  }

  /** Call this after a start, and after the town was reset. */
  begin(): void {
    this.change({});
  }

  change(changes: Partial<TownLife>): void {
    const { life, clock } = this.world;
    Object.assign(life, changes);
    this.#settleVehicles();
    forgetTownView(this.world);
    const isNeeded = life.drivers || life.passengers || this.world.vehicles.size > 0;
    if (!isNeeded) this.#stop?.();
    this.#stop = isNeeded ? (this.#stop ?? clock.every(TICK_MS, () => this.#tick())) : null;
  }

  #tick(): void {
    const { world } = this;
    this.#ticks += 1;
    if (world.life.drivers) takeRides(world);
    this.#ridePeople();
    keepAgenda(world, this.#appointments);
    let index = 0;
    for (const vehicle of world.vehicles.values()) {
      attend(world, vehicle);
      index += 1;
      if ((index + this.#ticks) % TELL_EVERY === 0) tell(world, vehicle);
    }
    // Once the simulated drivers are switched off, vehicles that still carry somebody leave as soon
    // as they are empty.
    if (!world.life.drivers) this.change({});
  }

  /** Simulated passengers ask real drivers for rides, and ride with them. */
  #ridePeople(): void {
    const { world } = this;
    const journeys = new Set<string>();
    for (const unit of world.units.all()) {
      const journey = unit.workday && journeyOf(world, unit);
      if (!journey) continue;
      journeys.add(journey.id);
      if (world.life.passengers) {
        const before = this.#requests.get(journey.id) ?? firstRequests(world);
        this.#requests.set(journey.id, askDriver(world, unit, journey, before));
      }
      for (const ride of world.acceptedRides(unit.id)) {
        const isOurs = world.accounts.get(ride.passengerId)?.isSimulated;
        if (!isOurs || ride.status !== 'PICKED_UP') continue;
        unlessRefused(() => rideAlong(world, this.#waits, ride));
      }
    }
    for (const id of this.#requests.keys()) if (!journeys.has(id)) this.#requests.delete(id);
    if (journeys.size === 0) this.#waits.clear();
  }

  /** Adds or removes vehicles until there are as many as wanted, spread over all directions. */
  #settleVehicles(): void {
    const { world } = this;
    const { drivers, vehicles: wanted } = world.life;
    const count = drivers ? wanted : 0;
    const rows = Math.ceil(count / DIRECTIONS.length);
    const isCarrying = ({ id, driverId }: Unit) =>
      world.acceptedRides(id).length > 0 && world.accounts.get(driverId)?.isSimulated;
    const units = new Set([
      ...Array.from({ length: count }, (_, index) => simulatedUnit(world, index)),
      ...world.units.all().filter(isCarrying),
    ]);
    for (const { unit } of world.vehicles.values()) {
      if (units.has(unit)) continue;
      world.vehicles.delete(unit.id);
      world.fixes.delete(unit.id);
    }
    for (const [index, unit] of [...units].entries()) {
      if (world.vehicles.has(unit.id)) continue;
      const direction = inTurn(DIRECTIONS, index);
      const row = Math.floor(index / DIRECTIONS.length);
      const along = ((row + 0.5) / Math.max(rows, row + 1)) * direction.lengthMeters;
      const vehicle = newVehicle(world, unit, { direction, along, row });
      world.vehicles.set(unit.id, vehicle);
      attend(world, vehicle);
    }
  }
}

function tell(world: World, { unit }: Vehicle): void {
  const fix = world.fixes.get(unit.id);
  if (!fix) return;
  followVehicle(world, unit, fix);
  world.raise({ type: 'unit-moved', unit, fix });
}
