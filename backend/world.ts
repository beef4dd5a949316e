import type { Point } from '@/domain/geometry';

import { Accounts } from './accounts/accounts';
import type { Clock } from './clock';
import type { WorldEvent } from './events';
import type { Ride } from './rides/ride';
import type { Journal } from './store/journal';
import { Records } from './store/records';
import type { TownLife } from './town/townLife';
import type { Fix, Incident, Unit } from './units/unit';

/**
 * The one model of the town. Only the functions of the topics' folders change it; each change is
 * written down and raises its event, and messages, notifications and pushes are made from events alone.
 */
export class World {
  readonly accounts: Accounts;
  readonly units: Records<Unit>;
  readonly rides: Records<Ride>;
  readonly incidents: Records<Incident>;

  readonly unitsOfDriver: (driverId: string) => readonly Unit[];
  /** Searching, matched or aboard. */
  readonly liveRidesOfPassenger: (passengerId: string) => readonly Ride[];
  /** Rides that keep a unit at work: their passengers sit in it or wait for it. */
  readonly ridesAboard: (unitId: string) => readonly Ride[];

  // What moves all the time lives beside the records, and begins anew with the service.
  readonly fixes = new Map<string, Fix>();
  /** Where passengers' phones were last, by ride, for the driver who comes to fetch them. */
  readonly passengerFixes = new Map<string, Point & { at: number }>();

  #listeners: ((event: WorldEvent) => void)[] = [];

  constructor(
    readonly clock: Clock,
    journal: Journal,
    /** What the town does by itself. */
    readonly life: TownLife,
  ) {
    this.accounts = new Accounts(journal);
    this.units = new Records('unit', journal);
    this.rides = new Records('ride', journal);
    this.incidents = new Records('incident', journal);
    this.unitsOfDriver = this.units.index(({ driverId }) => driverId);
    this.liveRidesOfPassenger = this.rides.index(({ status, passengerId }) =>
      ['SEARCHING', 'MATCHED', 'PICKED_UP'].includes(status) ? passengerId : null,
    );
    this.ridesAboard = this.rides.index(({ status, unitId }) =>
      ['MATCHED', 'PICKED_UP'].includes(status) ? unitId : null,
    );
  }

  onEvent(listener: (event: WorldEvent) => void): void {
    this.#listeners.push(listener);
  }

  raise(event: WorldEvent): void {
    for (const listener of this.#listeners) listener(event);
  }

  clear(): void {
    for (const records of [this.accounts, this.units, this.rides, this.incidents]) records.clear();
    this.fixes.clear();
    this.passengerFixes.clear();
  }
}
