import type { Account } from './accounts/account';
import { Accounts } from './accounts/accounts';
import { Presence } from './accounts/presence';
import type { Clock } from './clock';
import type { DemoRun } from './demo/demoRuns';
import type { WorldEvent } from './events';
import type { Charge } from './fares/fareCharge';
import type { Journey, JourneyMoment } from './journeys/journey';
import { Ledger } from './ledger/ledger';
import type { Order } from './orders/order';
import { invitedWith } from './referrals/referrals';
import type { Reservation } from './reservations/reservation';
import type { PassengerFix } from './rides/passengerPosition';
import { directionOfRide } from './rides/ride';
import type { Ride, Trial } from './rides/ride';
import type { Vehicle } from './sim/vehicle';
import type { Journal } from './store/journal';
import { Records } from './store/records';
import type { Ticket } from './support/ticket';
import type { TownLife } from './town/townLife';
import type { Interest, ProximityAlert } from './tracking/following';
import type { Fix, Incident, Unit } from './units/unit';

/**
 * The one model of the town. Only the functions of the topics' folders change it; each change is
 * written down and raises its event, and messages, notifications and pushes are made from events alone.
 */
export class World {
  readonly accounts: Accounts;
  readonly units: Records<Unit>;
  readonly rides: Records<Ride>;
  /** Trials that are over. They cost nothing, and only their passenger's history tells of them. */
  readonly pastDemoRides: Records<Ride>;
  readonly incidents: Records<Incident>;
  readonly journeys: Records<Journey>;
  readonly ledger: Ledger;
  readonly orders: Records<Order>;
  readonly reservations: Records<Reservation>;
  readonly interests: Records<Interest>;
  readonly proximityAlerts: Records<ProximityAlert>;
  readonly charges: Records<Charge>;
  readonly tickets: Records<Ticket>;

  readonly accountsInvitedWith: (referralCode: string) => readonly Account[];
  readonly unitsOfDriver: (driverId: string) => readonly Unit[];
  readonly ridesOfPassenger: (passengerId: string) => readonly Ride[];
  readonly pastDemoRidesOf: (passengerId: string) => readonly Ride[];
  readonly ridesOfUnit: (unitId: string) => readonly Ride[];
  readonly chargesOf: (accountId: string) => readonly Charge[];
  readonly ticketsOfAccount: (accountId: string) => readonly Ticket[];
  readonly ordersOf: (accountId: string) => readonly Order[];
  readonly ordersOfRide: (rideId: string) => readonly Order[];
  /** Searching, matched or aboard. */
  readonly liveRidesOfPassenger: (passengerId: string) => readonly Ride[];
  /** Rides that keep a unit at work: their passengers sit in it or wait for it. */
  readonly ridesAboard: (unitId: string) => readonly Ride[];

  /** Those that still look for a vehicle, by the direction that they need. */
  readonly searchingRides: (directionId: string) => readonly Ride[];
  readonly ridesOfJourney: (journeyId: string) => readonly Ride[];
  /** Those that nobody has ended. */
  readonly journeysOfUnit: (unitId: string) => readonly Journey[];

  readonly reservationsOf: (passengerId: string) => readonly Reservation[];
  readonly reservationsOfRide: (rideId: string) => readonly Reservation[];
  /** Not activated yet, and not over. */
  readonly openReservations: () => readonly Reservation[];
  readonly interestsInZone: (zoneId: string) => readonly Interest[];
  readonly alertsOf: (accountId: string) => readonly ProximityAlert[];
  readonly alertsForUnit: (unitId: string) => readonly ProximityAlert[];

  // What moves all the time lives beside the records, and begins anew with the service.
  readonly presence: Presence;
  readonly fixes = new Map<string, Fix>();
  /** Where passengers' phones were last, by ride, for the driver who comes to fetch them. */
  readonly passengerFixes = new Map<string, PassengerFix>();

  /** The town's own, by unit. */
  readonly vehicles = new Map<string, Vehicle>();
  readonly journeyMoments = new Map<string, JourneyMoment>();
  /** By account. */
  readonly demoRuns = new Map<string, DemoRun>();
  /** Since when a driver has looked at the unit's operation, and when last. */
  readonly operationScreens = new Map<string, { openedAt: number; readAt: number }>();

  #listeners: ((event: WorldEvent) => void)[] = [];

  constructor(
    readonly clock: Clock,
    journal: Journal,
    /** What the town does by itself. */
    readonly life: TownLife,
    /** Set on the town that a trial run has to itself: each of its rides is a trial. */
    readonly trial?: Trial,
  ) {
    this.accounts = new Accounts(journal);
    this.units = new Records('unit', journal);
    this.rides = new Records('ride', journal);
    this.incidents = new Records('incident', journal);
    this.journeys = new Records('journey', journal);
    this.ledger = new Ledger(clock, journal);
    this.orders = new Records('order', journal);
    this.charges = new Records('charge', journal);
    this.chargesOf = this.charges.index(({ accountId }) => accountId);
    this.tickets = new Records('ticket', journal);
    this.ticketsOfAccount = this.tickets.index(({ accountId }) => accountId);
    this.accountsInvitedWith = this.accounts.index(invitedWith);
    this.ridesOfPassenger = this.rides.index(({ passengerId }) => passengerId);
    this.pastDemoRides = new Records('demo-ride', journal);
    this.pastDemoRidesOf = this.pastDemoRides.index(({ passengerId }) => passengerId);
    this.ridesOfUnit = this.rides.index(({ unitId }) => unitId);
    this.ordersOf = this.orders.index(({ accountId }) => accountId);
    this.ordersOfRide = this.orders.index(({ rideId }) => rideId);
    this.reservations = new Records('reservation', journal);
    this.reservationsOf = this.reservations.index(({ passengerId }) => passengerId);
    this.reservationsOfRide = this.reservations.index(({ rideId }) => rideId);
    const open = this.reservations.index(({ state }) =>
      state === 'PENDING' || state === 'ACCEPTED' ? 'open' : null,
    );
    this.openReservations = () => open('open');
    this.interests = new Records('interest', journal);
    this.proximityAlerts = new Records('proximity-alert', journal);
    this.presence = new Presence(clock);
    this.interestsInZone = this.interests.index(({ zoneId }) => zoneId);
    this.alertsOf = this.proximityAlerts.index(({ accountId }) => accountId);
    this.alertsForUnit = this.proximityAlerts.index(({ unitId }) => unitId);
    this.unitsOfDriver = this.units.index(({ driverId }) => driverId);
    this.liveRidesOfPassenger = this.rides.index(({ status, passengerId }) =>
      ['SEARCHING', 'MATCHED', 'PICKED_UP'].includes(status) ? passengerId : null,
    );
    this.ridesAboard = this.rides.index(({ status, unitId }) =>
      ['MATCHED', 'PICKED_UP'].includes(status) ? unitId : null,
    );
    this.searchingRides = this.rides.index((ride) =>
      ride.status === 'SEARCHING' ? directionOfRide(ride)?.id : null,
    );
    this.ridesOfJourney = this.rides.index(({ journeyId }) => journeyId);
    this.journeysOfUnit = this.journeys.index(({ unitId, endedAt }) =>
      endedAt === null ? unitId : null,
    );
  }

  onEvent(listener: (event: WorldEvent) => void): void {
    this.#listeners.push(listener);
  }

  /** What happened at an earlier time. Nobody is told of it any more. */
  recall<T>(time: number, task: () => T): T {
    const listeners = this.#listeners;
    this.#listeners = [];
    try {
      return this.clock.playAt(time, task);
    } finally {
      this.#listeners = listeners;
    }
  }

  raise(event: WorldEvent): void {
    for (const listener of this.#listeners) listener(event);
  }

  clear(): void {
    const { accounts, units, rides, incidents, journeys, ledger, orders, charges, tickets } = this;
    for (const records of [accounts, units, rides, incidents, journeys]) records.clear();
    for (const wishes of [this.reservations, this.interests, this.proximityAlerts]) wishes.clear();
    for (const each of [ledger, orders, charges, tickets]) each.clear();
    const { fixes, passengerFixes, vehicles, journeyMoments, operationScreens } = this;
    const moments = [fixes, passengerFixes, vehicles, journeyMoments, operationScreens];
    for (const moment of moments) moment.clear();
    this.demoRuns.clear();
    this.pastDemoRides.clear();
  }
}
