/** The service of `fullTown.ts`, in a process of its own: 200 vehicles at the evening of a long day. */
import { newAccount } from '@/backend/accounts/account';
import { Clock } from '@/backend/clock';
import { newUnit } from '@/backend/drivers/applications';
import { startJourney } from '@/backend/journeys/journeys';
import { plainRide } from '@/backend/rides/plainRide';
import { playRide } from '@/backend/seeds/pastShift';
import { startService } from '@/backend/service';
import { DIRECTIONS } from '@/backend/town/trayectos';
import type { TownDirection } from '@/backend/town/trayectos';
import { recordFix, startUnit } from '@/backend/units/units';
import type { World } from '@/backend/world';
import { pointAlong } from '@/domain/geometry';
import { DAY_MS, dayStart } from '@/domain/venezuelaTime';

const PASSWORD = 'measured';
const HOMES = 1000;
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
  const { world, apiUrl } = await startService({
    port: 0,
    clock,
    seedPassword: PASSWORD,
    sim: true,
    simVehicles: VEHICLES,
  });
  const people = addPeople(world);
  playDay(world, people);
  addDrivers(world);
  process.on('message', () => {
    const { user, system } = process.cpuUsage();
    process.send?.({ cpuMs: (user + system) / 1000, memory: process.memoryUsage.rss() });
  });
  process.on('disconnect', () => process.exit());
  process.send?.({ apiUrl, password: PASSWORD, emails: people.map((id) => `${id}@example.com`) });
}

function addPeople(world: World): string[] {
  const passwordHash = world.accounts.find('mixta@example.com')?.passwordHash ?? '';
  return Array.from({ length: HOMES }, (_, index) => {
    const id = `hogar-${index}`;
    const email = `${id}@example.com`;
    const phone = `0412${1_000_000 + index}`;
    const createdAt = world.clock.now() - DAY_MS;
    world.accounts.add(newAccount({ id, name: 'Pasajera', email, phone, passwordHash, createdAt }));
    return id;
  });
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
