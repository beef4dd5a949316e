/** The service of `fullTown.ts`, in a process of its own: 200 vehicles at the evening of a long day. */
import { newAccount } from '@/backend/accounts/account';
import { Clock } from '@/backend/clock';
import { plainRide } from '@/backend/rides/plainRide';
import { playRide } from '@/backend/seeds/pastShift';
import { startService } from '@/backend/service';
import type { World } from '@/backend/world';
import { DAY_MS, dayStart } from '@/domain/venezuelaTime';

const PASSWORD = 'measured';
const HOMES = 1000;
const VEHICLES = 200;
const RIDES_EACH = 40;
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
