/** The service of `fullTown.ts`, in a process of its own: 200 vehicles at the evening of a long day. */
import { newAccount } from '@/backend/accounts/account';
import { Accounts } from '@/backend/accounts/accounts';
import { Sessions } from '@/backend/accounts/sessions';
import { Clock } from '@/backend/clock';
import { newUnit } from '@/backend/drivers/applications';
import { startJourney } from '@/backend/journeys/journeys';
import { plainRide } from '@/backend/rides/plainRide';
import { playRide } from '@/backend/seeds/pastShift';
import { startService } from '@/backend/service';
import { Journal } from '@/backend/store/journal';
import type { Change, Store } from '@/backend/store/store';
import { DIRECTIONS } from '@/backend/town/trayectos';
import type { TownDirection } from '@/backend/town/trayectos';
import { recordFix, startUnit } from '@/backend/units/units';
import type { World } from '@/backend/world';
import { pointAlong } from '@/domain/geometry';
import { DAY_MS, dayStart } from '@/domain/venezuelaTime';

import type { Home } from './homes';

const SECRET = 'measured';
const VEHICLES = 200;
const RIDES_EACH = 40;
const DRIVERS = 30;
const POSITION_MS = 5000;
const CAR = {
  make: 'Toyota',
  model: 'Corolla',
  year: 2012,
  color: 'Gris',
  plate: 'AB123CD',
  capacity: 4,
  hasAirConditioning: true,
};
const HOUR_MS = DAY_MS / 24;
const MINUTE_MS = HOUR_MS / 60;

async function main() {
  const clock = new Clock();
  clock.set(dayStart(clock.now()) + 20 * HOUR_MS);
  const { store, homes, people } = await signedInHomes(clock, Number(process.argv[2]));
  const { world, apiUrl } = await startService({
    port: 0,
    clock,
    store,
    jwtSecret: SECRET,
    sim: true,
    simVehicles: VEHICLES,
  });
  playDay(world, people);
  addDrivers(world);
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
  process.send?.({ apiUrl, homes });
}

/** People who were here yesterday: to sign in thousands would take longer than to measure them. */
async function signedInHomes(clock: Clock, count: number) {
  const kept: Change[] = [];
  const yesterday: Store = {
    load: async () => [],
    write: async (changes) => void kept.push(...structuredClone(changes)),
    close: async () => undefined,
  };
  const journal = await Journal.open(yesterday);
  const accounts = new Accounts(journal);
  const sessions = new Sessions({ clock, journal, secret: SECRET, accessTokenSeconds: 3600 });
  const people = Array.from({ length: count }, (_, index) => `hogar-${index}`);
  const homes = people.map((id, index): Home => {
    const [email, phone] = [`${id}@example.com`, `0412${1_000_000 + index}`];
    const createdAt = clock.now() - DAY_MS;
    accounts.add(newAccount({ id, name: 'Pasajera', email, phone, passwordHash: '', createdAt }));
    // Everybody stands somewhere along a line.
    const line = DIRECTIONS[index % DIRECTIONS.length]?.line ?? [];
    const { lat = 0, lng = 0 } = line[index % line.length] ?? {};
    return { token: sessions.begin(id).token, here: `lat=${lat}&lng=${lng}` };
  });
  await journal.close();
  const store: Store = { ...yesterday, load: async () => kept, write: async () => undefined };
  return { store, homes, people };
}

/** Real drivers among the town's own: each place of theirs comes at a moment of its own. */
function addDrivers(world: World): void {
  const units = Array.from({ length: DRIVERS }, (_, index) => {
    const id = `chofer-${index}`;
    const [email, phone, createdAt] = [`${id}@example.com`, `0414${index}`, world.clock.now()];
    world.accounts.add(
      newAccount({ id, name: 'Conductor', email, phone, passwordHash: '', createdAt }),
    );
    const unit = world.units.add(newUnit(`unidad-${id}`, id, `K-${index}`, CAR));
    const direction = DIRECTIONS[index % DIRECTIONS.length] as TownDirection;
    startUnit(world, unit, direction.trayecto.id, pointAlong(direction.line, 100 * index));
    startJourney(world, unit, { zoneId: direction.zoneId });
    return { unit, direction };
  });
  let turn = 0;
  world.clock.every(POSITION_MS / DRIVERS, () => {
    turn += 1;
    const { unit, direction } = units[turn % DRIVERS] as (typeof units)[number];
    recordFix(world, unit, pointAlong(direction.line, turn % direction.trayecto.lengthMeters));
  });
}

/** Every vehicle has brought somebody along its line three times an hour, since the early morning. */
function playDay(world: World, people: readonly string[]): void {
  const begin = world.clock.now() - (RIDES_EACH + 1) * 20 * MINUTE_MS;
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
      const wishes = plainRide(
        direction,
        { ...from, label: 'Salida' },
        { ...to, label: 'Llegada' },
      );
      playRide(world, unit, begin + turn * 20 * MINUTE_MS, { passengerId, wishes });
    }
  }
}

void main();
