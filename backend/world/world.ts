import type { Accounts } from '../accounts/accounts';
import type { Clock } from '../clock';
import type { WorldEvent } from './events';
import type { Ride } from './rides';
import type { Incident, Unit } from './units';

/**
 * The one model of the town. Only the functions beside this file change it, and each change raises an
 * event; messages, notifications and pushes are made from those events and nowhere else.
 */
export class World {
  readonly units = new Map<string, Unit>();
  readonly rides = new Map<string, Ride>();
  incidents: Incident[] = [];
  #listeners: ((event: WorldEvent) => void)[] = [];

  constructor(
    readonly clock: Clock,
    readonly accounts: Accounts,
  ) {}

  onEvent(listener: (event: WorldEvent) => void): void {
    this.#listeners.push(listener);
  }

  raise(event: WorldEvent): void {
    for (const listener of this.#listeners) listener(event);
  }

  clear(): void {
    this.accounts.clear();
    this.units.clear();
    this.rides.clear();
    this.incidents = [];
  }
}
