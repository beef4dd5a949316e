import type { DemoSession } from '@/domain/rides';

import { invitedWith, referralCode } from './accounts/account';
import type { Account } from './accounts/account';
import { Accounts } from './accounts/accounts';
import { documentNumber } from './accounts/personalFields';
import { Presence } from './accounts/presence';
import type { Clock } from './clock';
import { Counts } from './counts';
import type { WorldEvent } from './events';
import { NEW_CHARGE } from './fares/fareCharge';
import type { Charge } from './fares/fareCharge';
import { NEW_PAYOUT } from './finance/payout';
import type { Payout } from './finance/payout';
import { NEW_JOURNEY } from './journeys/journey';
import type { Journey, JourneyMoment } from './journeys/journey';
import { Ledger } from './ledger/ledger';
import { NEW_ORDER } from './orders/order';
import type { Order } from './orders/order';
import { isOpen, newReservation } from './reservations/reservation';
import type { Reservation } from './reservations/reservation';
import {
  careerStep,
  dayOfRide,
  directionOfRide,
  isUnpaidTrip,
  NO_CAREER,
  wholeRide,
} from './rides/ride';
import type { Career, PassengerFix, Ride, Search, Trial } from './rides/ride';
import type { Vehicle } from './sim/vehicle';
import { Archive } from './store/archive';
import type { Journal } from './store/journal';
import { Records } from './store/records';
import { NEW_MESSAGE, NEW_TICKET } from './support/ticket';
import type { LaterMessage, Ticket } from './support/ticket';
import type { TownLife } from './town/townLife';
import type { Trayecto } from './town/trayectos';
import { NEW_ALERT, NEW_INTEREST } from './tracking/interest';
import type { Interest, ProximityAlert } from './tracking/interest';
import { hourOf, NEW_INCIDENT, newWorkday, wholeUnit } from './units/unit';
import type { Fix, FormerPhone, Incident, OtherPhone, PastDay, Unit } from './units/unit';

/** Finds records by a key other than their id. */
type Find<T> = (key: string) => readonly T[];

/**
 * All data of the town. Records are saved, and found through indexes. Data that changes all the
 * time is lost on a restart. Only the functions in the topics' folders may change any of it. They
 * also raise events, from which live updates and notifications are created.
 */
export class World {
  #parts: { clear(): void }[] = [];
  #listeners: ((event: WorldEvent) => void)[] = [];
  /** Changed rides for which no event has been raised yet. */
  #changedRides = new Set<Ride>();

  readonly accounts: Accounts;
  readonly accountsInvitedWith: Find<Account>;
  readonly accountsWithCode: Find<Account>;
  /** Drivers, by the number of the identity document that they applied with. */
  readonly driversWithDocument: Find<Account>;
  /** Invited people, by the driver of the trip that made their invitation count. */
  readonly accountsBroughtBy: Find<Account>;

  readonly units: Records<Unit>;
  readonly unitsOfDriver: Find<Unit>;
  /** By trayecto, the units that work there or did so last. */
  readonly unitsOnRoute: Find<Unit>;
  readonly pastDays: Records<PastDay>;
  readonly pastDaysOfUnit: Find<PastDay>;
  readonly incidents: Records<Incident>;
  readonly incidentsInHour: Find<Incident>;
  readonly incidentsOfUnit: Find<Incident>;
  readonly journeys: Records<Journey>;
  readonly journeysOfUnit: Find<Journey>;

  readonly rides: Records<Ride>;
  readonly ridesOfPassenger: Find<Ride>;
  /** Rides that are searching, matched or under way. */
  readonly liveRidesOfPassenger: Find<Ride>;
  readonly ridesOfUnit: Find<Ride>;
  /** Ended rides, by their unit and day (`dayOfRide`). */
  readonly ridesOfDay: Find<Ride>;
  readonly unpaidTripsOfUnit: Find<Ride>;
  readonly careerOfUnit: (unitId: string) => Career | undefined;
  /** For each unit, the totals of those rides that are no longer in memory. */
  readonly formerCareers: Records<Career & { readonly id: string }>;
  /** By unit, the rides whose passengers are in it or waiting for it. */
  readonly acceptedRides: Find<Ride>;
  readonly ridesOfJourney: Find<Ride>;
  /** Rides that are still looking for a vehicle, by direction. */
  readonly searchingRides: Find<Ride>;
  /** By unit, the searching rides for which only this unit is asked. */
  readonly ridesAskedOf: Find<Ride>;
  /**
   * Ended rides of trial runs. They cost nothing, and only their passenger's history lists them.
   */
  readonly pastDemoRides: Records<Ride>;
  readonly pastDemoRidesOf: Find<Ride>;

  readonly reservations: Records<Reservation>;
  readonly reservationsOf: Find<Reservation>;
  readonly reservationsOfDriver: Find<Reservation>;
  readonly reservationsOfRide: Find<Reservation>;
  /** Reservations that are neither activated nor over. */
  readonly openReservations: () => readonly Reservation[];

  readonly interests: Records<Interest>;
  readonly interestsInZone: Find<Interest>;
  /** By unit, the interests of passengers for whom it was found. */
  readonly interestsInUnit: Find<Interest>;
  readonly proximityAlerts: Records<ProximityAlert>;
  readonly alertsOf: Find<ProximityAlert>;
  readonly alertsForUnit: Find<ProximityAlert>;

  readonly ledger: Ledger;
  readonly orders: Records<Order>;
  readonly ordersOf: Find<Order>;
  readonly ordersOfRide: Find<Order>;
  readonly charges: Records<Charge>;
  readonly chargesOf: Find<Charge>;

  readonly payouts: Records<Payout>;
  readonly payoutsOfDriver: Find<Payout>;

  /** For each account, the energy from recharges that are no longer in memory. */
  readonly formerEnergy: Records<{ readonly id: string; energy: number; since: number }>;
  /** Records that are only in the database, such as old rides with their payments. */
  readonly archive: Archive;

  readonly tickets: Records<Ticket>;
  readonly messagesOfTicket: Find<LaterMessage>;
  /**
   * The later messages of tickets. Each is a record of its own, so that saving a new one is quick.
   */
  readonly messages: Records<LaterMessage>;
  readonly ticketsOfAccount: Find<Ticket>;

  // Data that changes all the time isn't saved, and is lost on a restart.
  readonly presence: Presence;
  /** Counts actions that nobody needs very often, in order to limit them. */
  readonly counts: Counts;
  readonly fixes = this.#part(new Map<string, Fix>());
  /** How many metres real units have driven lately, and in how many seconds, by direction. */
  readonly driven = this.#part(new Map<string, { meters: number; seconds: number; at: number }>());
  /** By unit, where the stretch began that it is driving now. */
  readonly stretchStarts = this.#part(
    new Map<string, { directionId: string; along: number; at: number }>(),
  );
  /**
   * By unit that has left its line, where and when it last came further. `off` is the furthest that
   * it has been from the line since, in metres.
   */
  readonly leftLines = this.#part(
    new Map<string, { along: number; off: number; at: number; wasSlow: boolean }>(),
  );
  /** By ride, where the passenger's phones were last. Their movement shows who got on or off. */
  readonly passengerFixes = this.#part(new Map<string, PassengerFix>());
  /** By ride, the search for a driver. */
  readonly searches = this.#part(new Map<string, Search>());
  /** The simulated vehicles, by unit. */
  readonly vehicles = this.#part(new Map<string, Vehicle>());
  readonly journeyMoments = this.#part(new Map<string, JourneyMoment>());
  /** Trial runs, by account. */
  readonly demoRuns = this.#part(new Map<string, DemoRun>());
  /**
   * By unit, where the driver's other phone was. Its movement since then shows whether it is the
   * one in the vehicle.
   */
  readonly otherPhones = this.#part(new Map<string, OtherPhone>());
  /**
   * By unit, the phone that was in the vehicle before, until it is certain which of the two is
   * there now.
   */
  readonly formerPhones = this.#part(new Map<string, FormerPhone>());
  /**
   * By unit, the last browser in the vehicle, and when it last sent a position. Browsers are
   * recognised by the call for that, since phones use others.
   */
  readonly drivingBrowsers = this.#part(new Map<string, { sessionId: string; toldAt: number }>());
  /**
   * By session, since when a driver has had the operation screen open, and when it last loaded its
   * data.
   */
  readonly operationScreens = this.#part(new Map<string, { openedAt: number; readAt: number }>());

  constructor(
    readonly clock: Clock,
    journal: Journal,
    /** What the simulated town does by itself. */
    readonly life: TownLife,
    /** Today's price of a dollar in bolívares. Past payments keep the rate of their day. */
    readonly exchangeRate: number,
    /** Set if this is the town of a trial run. All its rides are trials. */
    readonly trial?: Trial,
  ) {
    this.presence = new Presence(clock);
    this.counts = this.#part(new Counts(clock));
    this.accounts = this.#part(new Accounts(journal, clock));
    this.accountsInvitedWith = this.accounts.index(invitedWith);
    this.accountsWithCode = this.accounts.index(referralCode);
    this.driversWithDocument = this.accounts.index(({ driver, isSimulated }) =>
      driver && !isSimulated ? documentNumber(driver.documentId) : null,
    );
    this.accountsBroughtBy = this.accounts.index((account) =>
      invitedWith(account) ? account.firstPaidTripWith : null,
    );

    this.units = this.#part(new Records('unit', journal, wholeUnit));
    this.unitsOfDriver = this.units.index(({ driverId }) => driverId);
    this.unitsOnRoute = this.units.index(({ routeId }) => routeId);
    this.pastDays = this.#part(new Records('past-day', journal, newWorkday));
    this.pastDaysOfUnit = this.pastDays.index(({ unitId }) => unitId);
    this.incidents = this.#part(new Records('incident', journal, NEW_INCIDENT));
    this.incidentsInHour = this.incidents.index(({ at }) => hourOf(at));
    this.incidentsOfUnit = this.incidents.index(({ unitId, at }) => `${unitId} ${hourOf(at)}`);
    this.journeys = this.#part(new Records('journey', journal, NEW_JOURNEY));
    this.journeysOfUnit = this.journeys.index(({ unitId }) => unitId);

    this.rides = this.#part(new Records('ride', journal, wholeRide));
    this.rides.onChange((ride) => this.#noteRide(ride));
    this.ridesOfPassenger = this.rides.index(({ passengerId }) => passengerId);
    this.liveRidesOfPassenger = this.rides.index(({ status, passengerId }) =>
      ['SEARCHING', 'MATCHED', 'PICKED_UP'].includes(status) ? passengerId : null,
    );
    this.ridesOfUnit = this.rides.index(({ unitId }) => unitId);
    this.ridesOfDay = this.rides.index(dayOfRide);
    this.unpaidTripsOfUnit = this.rides.index((ride) => (isUnpaidTrip(ride) ? ride.unitId : null));
    this.careerOfUnit = this.rides.tally(
      ({ unitId, endedAt }) => (endedAt === null ? null : unitId),
      careerStep,
    );
    this.formerCareers = this.#part(new Records('former-career', journal, NO_CAREER));
    this.acceptedRides = this.rides.index(({ status, unitId }) =>
      ['MATCHED', 'PICKED_UP'].includes(status) ? unitId : null,
    );
    this.ridesOfJourney = this.rides.index(({ journeyId }) => journeyId);
    this.searchingRides = this.rides.index((ride) =>
      ride.status === 'SEARCHING' ? directionOfRide(ride)?.id : null,
    );
    this.ridesAskedOf = this.rides.index(({ status, isAutomatic, aimedUnitId }) =>
      status === 'SEARCHING' && !isAutomatic ? aimedUnitId : null,
    );
    this.pastDemoRides = this.#part(new Records('demo-ride', journal, wholeRide));
    this.pastDemoRidesOf = this.pastDemoRides.index(({ passengerId }) => passengerId);

    this.reservations = this.#part(new Records('reservation', journal, newReservation));
    this.reservationsOf = this.reservations.index(({ passengerId }) => passengerId);
    this.reservationsOfDriver = this.reservations.index(({ driverId }) => driverId);
    this.reservationsOfRide = this.reservations.index(({ rideId }) => rideId);
    const open = this.reservations.index((each) => (isOpen(each) ? 'open' : null));
    this.openReservations = () => open('open');

    this.interests = this.#part(new Records('interest', journal, NEW_INTEREST));
    this.interestsInZone = this.interests.index(({ zoneId }) => zoneId);
    this.interestsInUnit = this.interests.index(({ unitId }) => unitId);
    this.proximityAlerts = this.#part(new Records('proximity-alert', journal, NEW_ALERT));
    this.alertsOf = this.proximityAlerts.index(({ accountId }) => accountId);
    this.alertsForUnit = this.proximityAlerts.index(({ unitId }) => unitId);

    this.ledger = this.#part(new Ledger(clock, journal));
    this.orders = this.#part(new Records('order', journal, NEW_ORDER));
    this.ordersOf = this.orders.index(({ accountId }) => accountId);
    this.ordersOfRide = this.orders.index(({ rideId }) => rideId);
    this.charges = this.#part(new Records('charge', journal, NEW_CHARGE));
    this.chargesOf = this.charges.index(({ accountId }) => accountId);

    this.payouts = this.#part(new Records('payout', journal, NEW_PAYOUT));
    this.payoutsOfDriver = this.payouts.index(({ driverId }) => driverId);

    this.formerEnergy = this.#part(new Records('former-energy', journal, {}));
    this.archive = this.#part(new Archive(journal));

    this.tickets = this.#part(new Records('ticket', journal, NEW_TICKET));
    this.ticketsOfAccount = this.tickets.index(({ accountId }) => accountId);
    this.messages = this.#part(new Records('ticket-message', journal, NEW_MESSAGE));
    this.messagesOfTicket = this.messages.index(({ ticketId }) => ticketId);
  }

  #part<T extends { clear(): void }>(part: T): T {
    this.#parts.push(part);
    return part;
  }

  onEvent(listener: (event: WorldEvent) => void): void {
    this.#listeners.push(listener);
  }

  /**
   * Raises one event for a changed ride, however many changes a call makes, so that passenger and
   * driver load it again.
   */
  #noteRide(ride: Ride): void {
    const isPast = this.#listeners.length === 0;
    if (isPast) return;
    if (this.#changedRides.size === 0) queueMicrotask(() => this.#tellChanges());
    this.#changedRides.add(ride);
  }

  #tellChanges(): void {
    const rides = [...this.#changedRides];
    this.#changedRides.clear();
    for (const ride of rides) {
      if (this.rides.get(ride.id) === ride) this.raise({ type: 'ride-changed', ride });
    }
  }

  /** Runs `task` as if it were an earlier time. Nobody is notified of what happens in it. */
  recall<T>(time: number, task: () => T): T {
    const listeners = this.#listeners;
    this.#listeners = [];
    try {
      return this.clock.playAt(time, task);
    } finally {
      this.#listeners = listeners;
    }
  }

  /**
   * Calls all listeners. An error in one of them stops neither the others nor the action that
   * raised the event.
   */
  raise(event: WorldEvent): void {
    // This event already says that the ride has changed.
    if (event.type === 'ride-matched') this.#changedRides.delete(event.ride);
    for (const listener of this.#listeners) {
      try {
        listener(event);
      } catch (error) {
        console.error(`Error in a listener for "${event.type}":`, error);
      }
    }
  }

  clear(): void {
    for (const part of this.#parts) part.clear();
  }
}

/**
 * A trial run: for a while, an account can try everything with simulated vehicles and without
 * money.
 */
export interface DemoRun extends Pick<DemoSession, 'scope' | 'direction' | 'presentation'> {
  readonly id: string;
  readonly accountId: string;
  readonly trayecto: Trayecto;
  readonly startedAt: number;
  readonly expiresAt: number;
  /**
   * The run's own town, with its vehicles and rides. No money moves in it, so its ledger stays
   * empty.
   */
  readonly town: World;
}
