import { newAccount, referralCode } from '@/backend/accounts/account';
import { newUnit } from '@/backend/drivers/applications';
import type { Driver } from '@/backend/drivers/driver';
import { pendingCharge, raiseCharge } from '@/backend/fares/fareCharges';
import { payOrder } from '@/backend/orders/orders';
import type { Service } from '@/backend/service';
import { Replaced } from '@/backend/store/store';
import { memoryStore } from '@/backend/testing/memoryStore';
import { venezuelaClock } from '@/domain/venezuelaTime';
import { startLocalService } from '@/testing/localService';

import type { Chance } from './chance';

/** A Monday, before the first vehicles leave. */
const BEGIN = Date.parse('2027-03-01T09:45:00Z');
const DYING = 'The process is gone';

/**
 * A service with its own time, whose process may die at any moment. The next process knows only
 * what the last one has written to the store.
 */
export async function openTown() {
  let now = BEGIN;
  const machineNow = Date.now;
  const { performance } = globalThis;
  // Set this by hand, since a Jest spy would remember each of a million calls.
  Date.now = () => now;
  globalThis.performance = { ...performance, now: machineNow };
  const complaints: string[] = [];
  const complain = jest.spyOn(console, 'error').mockImplementation((...words) => {
    const text = words.map(String).join(' ');
    if (!text.includes(DYING)) complaints.push(text);
  });
  const { store } = memoryStore();
  let process = { isDead: false };

  async function start(): Promise<Service> {
    const own = { isDead: false };
    process = own;
    const service = await startLocalService({
      sim: true,
      simVehicles: 0,
      store: {
        ...store,
        async write(changes) {
          // After any other failure, the service would try again until everything is written, and
          // never end.
          if (own.isDead) throw new Replaced(DYING);
          await store.write(changes);
        },
      },
    });
    // The simulation only plays the bank and Kelto's staff. This test plays the drivers and
    // passengers.
    Object.assign(service.world.life, { drivers: false, passengers: false });
    return service;
  }

  const town = {
    service: await start(),
    /** The errors that the service has logged. */
    complaints,
    now: () => now,
    /** The hour of the day in the town. */
    hour: () => venezuelaClock(now).getUTCHours(),
    async pass(ms: number) {
      const { clock } = town.service;
      await clock.advance(ms);
      now = clock.now();
      clock.set(now);
    },
    /** From now on nothing is saved any more, and calls that change something fail. */
    die() {
      process.isDead = true;
    },
    async restart() {
      process.isDead = true;
      await town.service.stop();
      town.service = await start();
    },
    /** How many records of each kind are kept. */
    async kept() {
      const counts: Record<string, number> = {};
      for (const { kind, document } of await store.load()) {
        if (document) counts[kind] = (counts[kind] ?? 0) + 1;
      }
      return counts;
    },
    async close() {
      await town.service.stop();
      complain.mockRestore();
      Date.now = machineNow;
      globalThis.performance = performance;
    },
  };
  return town;
}

export type Town = Awaited<ReturnType<typeof openTown>>;

const VEHICLE = { make: 'Toyota', model: 'Corolla', year: 2012, color: 'Blanco' };

/**
 * Adds a person with the password of the demo accounts, and a unit if they drive. They were invited
 * by the person added before.
 */
export function settle({ service, now }: Town, key: string, drives: boolean): void {
  const { world } = service;
  const { passwordHash, accepted, driver } = world.accounts.get('cuenta-mixta')!;
  const id = `cuenta-${key}`;
  const number = String(world.accounts.size).padStart(4, '0');
  const inviter = world.accounts.all().at(-1)!;
  const own: Driver = { ...driver!, documentId: `V-2000${number}`, updatedAt: now() };
  world.accounts.add(
    newAccount({
      id,
      name: key,
      email: `${key}@example.com`,
      phone: `0424-555${number}`,
      passwordHash,
      accepted,
      createdAt: now(),
      referredBy: referralCode(inviter),
      // Half of them have travelled before, so that whoever invited them starts with a free ride.
      firstPaidTripAt: world.accounts.size % 2 === 0 ? now() : null,
      ...(drives && { driver: own }),
    }),
  );
  if (!drives) return;
  const vehicle = { ...VEHICLE, plate: `AA${number}`, capacity: 4, hasAirConditioning: true };
  world.units.add(newUnit(`unidad-${key}`, id, `W-${number}`, vehicle));
}

/** Asks a passenger who got on without a ride for the fare, as the device in a bus does. */
export function askForFare({ service: { world } }: Town, unitId: string, accountId: string): void {
  if (pendingCharge(world, accountId)) return;
  raiseCharge(world, { accountId, unit: world.units.get(unitId)!, cents: 75 });
}

/** A transfer arrives for an order that has expired or was cancelled. */
export function bringLateTransfer({ service: { world } }: Town, chance: Chance): void {
  const ended = world.orders.all().filter(({ status }) => /EXPIRED|CANCELLED/.test(status));
  if (ended.length > 0) payOrder(world, chance.of(ended));
}
