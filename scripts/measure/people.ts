import { newAccount } from '@/backend/accounts/account';
import { Accounts } from '@/backend/accounts/accounts';
import { Sessions } from '@/backend/accounts/sessions';
import type { Clock } from '@/backend/clock';
import { plainRide } from '@/backend/rides/plainRide';
import { playRide } from '@/backend/seeds/pastShift';
import { Journal } from '@/backend/store/journal';
import type { Change, Store } from '@/backend/store/store';
import { DIRECTIONS } from '@/backend/town/trayectos';
import type { World } from '@/backend/world';
import { DAY_MS } from '@/domain/venezuelaTime';

import type { Home } from './homes';

export const SECRET = 'measured';
export const VEHICLES = 200;
const RIDES_EACH = 40;
const MINUTE_MS = 60_000;

/** Creates accounts that are signed in already, since thousands of sign-ins would take too long. */
export async function signedInHomes(clock: Clock, count: number) {
  const kept: Change[] = [];
  const yesterday: Store = {
    load: async () => [],
    picture: async () => null,
    pastOf: async () => [],
    write: async (changes) => void kept.push(...structuredClone(changes)),
    close: async () => undefined,
  };
  const journal = await Journal.open(yesterday);
  const accounts = new Accounts(journal, clock);
  const sessions = new Sessions({ clock, journal, secret: SECRET, accessTokenSeconds: 3600 });
  const people = Array.from({ length: count }, (_, index) => `hogar-${index}`);
  const homes = people.map((id, index): Home => {
    const [email, phone] = [`${id}@example.com`, `0412${1_000_000 + index}`];
    const createdAt = clock.now() - DAY_MS;
    accounts.add(newAccount({ id, name: 'Pasajera', email, phone, passwordHash: '', createdAt }));
    // Everybody stands somewhere along a trayecto.
    const line = DIRECTIONS[index % DIRECTIONS.length]?.line ?? [];
    const { lat = 0, lng = 0 } = line[index % line.length] ?? {};
    return { token: sessions.begin(id).token, here: `lat=${lat}&lng=${lng}` };
  });
  await journal.close();
  const store: Store = { ...yesterday, load: async () => kept, write: async () => undefined };
  return { store, homes, people };
}

/**
 * Adds a day's rides: since the early morning, every vehicle has driven somebody along its trayecto
 * three times an hour.
 */
export function playDay(world: World, people: readonly string[], evening: number): void {
  const begin = evening - (RIDES_EACH + 1) * 20 * MINUTE_MS;
  const vehicles = [...world.vehicles.values()];
  for (const { unit } of vehicles) {
    const driver = world.accounts.get(unit.driverId);
    if (driver) world.accounts.update(driver, { createdAt: begin - DAY_MS });
  }
  for (let turn = 0; turn < RIDES_EACH; turn += 1) {
    for (const [index, { unit, direction }] of vehicles.entries()) {
      const passengerId = people[(turn * vehicles.length + index) % people.length] ?? '';
      const [from, to] = [direction.line[0], direction.line.at(-1)];
      if (!from || !to) continue;
      const isRich = world.ledger.balance(`wallet/${passengerId}`) >= 500;
      const wishes = plainRide(
        direction,
        { ...from, label: 'Salida' },
        { ...to, label: 'Llegada' },
        { paymentMethod: isRich ? 'KELTO_BALANCE' : 'CASH' },
      );
      playRide(world, unit, begin + turn * 20 * MINUTE_MS, { passengerId, wishes });
    }
  }
}

/** Answers each message with what this process has used so far. Ends with its parent process. */
export function reportUsage(): void {
  process.on('message', () => {
    const { user, system } = process.cpuUsage();
    const lines = process.getActiveResourcesInfo().filter((each) => each === 'TCPSocketWrap');
    process.send?.({
      cpuMs: (user + system) / 1000,
      memory: process.memoryUsage.rss(),
      lines: lines.length,
    });
  });
  process.on('disconnect', () => process.exit());
}
