import { setTimeout as pause } from 'node:timers/promises';

import { DAY_MS } from '@/domain/venezuelaTime';

import { addCareers } from '../drivers/career';
import type { Entry } from '../ledger/ledger';
import { isOpen as isOpenOrder } from '../orders/orders';
import { isOver, recent } from '../reservations/attendance';
import type { Reservation } from '../reservations/reservation';
import { careerStep, dueSurcharge } from '../rides/ride';
import type { Ride } from '../rides/ride';
import { RIDE_STEPS } from '../rides/rideMoney';
import type { Change } from '../store/store';
import { energyAfter, formerEnergyOf } from '../wallet/energy';
import type { World } from '../world';
import { AWAKE_MS } from './ownPast';

/**
 * Moves records out of memory once they are over for good: old rides with their payments, orders
 * and reservations, and old recharges. The database keeps them, and totals replace them here. A
 * record stays in memory as long as it may still be paid or refunded, or is shown without reading
 * the history.
 */

const FIRST_AFTER_MS = 60_000;
/**
 * Records are moved in steps of this many changes, with a pause in between. So no call has to wait,
 * even if years of records are moved at once.
 */
const STEP = 200;
const PAUSE_MS = 20;
/** A driver's finance page shows this many of their last settled rides, however old they are. */
const TOLD_RIDES = 20;

/**
 * Moves old records soon after the start, and then every day. Without a database, everything stays
 * in memory.
 */
export function letPastRest(world: World): void {
  if (!world.archive.isThere) return;
  world.clock.after(FIRST_AFTER_MS, () => rest(world));
  world.clock.every(DAY_MS, () => rest(world));
}

export async function rest(world: World): Promise<void> {
  const night = new Night(world);
  for (const ride of world.rides.all()) {
    if (night.letRideRest(ride) && night.isFull) await night.write();
  }
  for (const reservation of world.reservations.all()) {
    if (night.letReservationRest(reservation) && night.isFull) await night.write();
  }
  for (const account of world.accounts.all()) {
    if (night.letRechargesRest(account.id) && night.isFull) await night.write();
  }
  await night.write();
}

class Night {
  readonly #before: number;
  readonly #told: ReadonlySet<string>;
  /** For each person, the reservations that their pages still show. */
  #shown = new Map<string, Set<Reservation>>();
  /** The changes of records that have left memory since the last write, by kind and id. */
  #changes = new Map<string, Change>();

  constructor(private readonly world: World) {
    this.#before = world.clock.now() - AWAKE_MS;
    this.#told = toldRides(world);
  }

  letRideRest(ride: Ride): boolean {
    const { world } = this;
    const { id, passengerId, unitId } = ride;
    if (world.rides.get(id) !== ride || !isSettled(ride, this.#before)) return false;
    if (this.#told.has(id)) return false;
    const orders = world.ordersOfRide(id);
    const reservations = world.reservationsOfRide(id);
    const entries = entriesOfRide(world, ride);
    const isLate = ({ at }: Entry) => at >= this.#before;
    if (!entries || entries.some(isLate) || orders.some(isOpenOrder)) return false;
    if (reservations.some((each) => this.#isShown(each))) return false;

    const career = addCareers([world.formerCareers.get(unitId), careerStep(ride)]);
    this.#note(
      world.rides.rest(ride, passengerId),
      ...world.ledger.rest(entries, passengerId),
      // Unpaid orders stay in memory: their transfer may still arrive, and then goes to the
      // balance.
      ...orders
        .filter(({ status }) => status === 'PAID')
        .map((order) => world.orders.rest(order, passengerId)),
      ...reservations.map((each) => world.reservations.rest(each, passengerId)),
      ...(unitId ? [world.formerCareers.place({ id: unitId, ...career })] : []),
    );
    return true;
  }

  /** Moves a reservation that never became a ride. */
  letReservationRest(reservation: Reservation): boolean {
    const { world } = this;
    const { id, rideId, scheduledAt, passengerId } = reservation;
    if (world.reservations.get(id) !== reservation || rideId) return false;
    if (scheduledAt >= this.#before || !isOver(world, reservation)) return false;
    if (this.#isShown(reservation)) return false;
    this.#note(world.reservations.rest(reservation, passengerId));
    return true;
  }

  /**
   * Moves recharges in the order in which they were paid. The newest one stays, since the wallet
   * shows it.
   */
  letRechargesRest(accountId: string): boolean {
    const { world } = this;
    const account = world.accounts.get(accountId);
    const recharges = world.ordersOf(accountId).filter(({ purpose }) => purpose === 'RECHARGE');
    const newest = Math.max(...recharges.map(({ createdAt }) => createdAt));
    const paid = recharges
      .filter(({ paidAt }) => paidAt !== null)
      .sort((a, b) => (a.paidAt ?? 0) - (b.paidAt ?? 0));
    const awake = paid.find(
      ({ paidAt, createdAt }) => (paidAt ?? 0) >= this.#before || createdAt === newest,
    );
    const resting = awake ? paid.slice(0, paid.indexOf(awake)) : paid;
    if (!account || resting.length === 0) return false;
    const entries = resting.flatMap(({ id }) => world.ledger.find(`recharge/${id}`) ?? []);
    const energy = energyAfter(formerEnergyOf(world, account), resting);
    this.#note(
      ...resting.map((order) => world.orders.rest(order, accountId)),
      ...world.ledger.rest(entries, accountId),
      world.formerEnergy.place({ id: accountId, ...energy }),
    );
    return true;
  }

  get isFull(): boolean {
    return this.#changes.size >= STEP;
  }

  async write(): Promise<void> {
    if (this.#changes.size === 0) return;
    const changes = [...this.#changes.values()];
    this.#changes = new Map();
    await this.world.archive.add(changes);
    await pause(PAUSE_MS);
  }

  #note(...changes: Change[]): void {
    for (const change of changes) this.#changes.set(`${change.kind}/${change.id}`, change);
  }

  #isShown(reservation: Reservation): boolean {
    const { passengerId, driverId } = reservation;
    const { reservationsOf, reservationsOfDriver } = this.world;
    return (
      this.#shownTo(`passenger ${passengerId}`, reservationsOf(passengerId)).has(reservation) ||
      (driverId !== null &&
        this.#shownTo(`driver ${driverId}`, reservationsOfDriver(driverId)).has(reservation))
    );
  }

  #shownTo(person: string, reservations: readonly Reservation[]): Set<Reservation> {
    const shown = this.#shown.get(person) ?? new Set(recent(this.world, reservations));
    this.#shown.set(person, shown);
    return shown;
  }
}

/** Whether a ride ended before that time, and nobody owes anything for it any more. */
function isSettled(ride: Ride, before: number): boolean {
  const { endedAt, status, paymentStatus, commissionPercent } = ride;
  if (endedAt === null || endedAt >= before || dueSurcharge(ride)) return false;
  if (status === 'COMPLETED') return paymentStatus === 'PAID' && commissionPercent !== null;
  return paymentStatus === 'CANCELLED' || paymentStatus === 'REFUNDED';
}

const OF_STOP_CHANGE = ['extra', 'share'];

/** All ledger entries of a ride; null if it still holds money, or if the list isn't complete. */
function entriesOfRide({ ledger, ordersOfRide }: World, ride: Ride): Entry[] | null {
  const { id, stopChange } = ride;
  const names = [
    ...RIDE_STEPS.map((kind) => `${kind}/${id}`),
    ...OF_STOP_CHANGE.map((kind) => `${kind}/${stopChange?.id}`),
    ...ordersOfRide(id).map((order) => `order/${order.id}`),
  ];
  const entries = names.flatMap((name) => ledger.find(name) ?? []);
  const pot = `ride/${id}` as const;
  const held = entries.reduce(
    (sum, { from, to, cents }) => sum + (to === pot ? cents : 0) - (from === pot ? cents : 0),
    0,
  );
  return held === 0 && ledger.balance(pot) === 0 ? entries : null;
}

function toldRides({ accounts, ledger }: World): Set<string> {
  const told = new Set<string>();
  for (const { id, driver } of accounts.all()) {
    if (!driver) continue;
    const settled = ledger.entriesOf(`driver/${id}`).filter((entry) => isCommission(entry));
    for (const entry of settled.slice(-TOLD_RIDES)) told.add(entry.id.slice(COMMISSION.length));
  }
  return told;
}

const COMMISSION = 'commission/';
const isCommission = ({ id }: Entry) => id.startsWith(COMMISSION);
