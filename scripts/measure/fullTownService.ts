/** The service of `fullTown.ts`, in its own process: 200 vehicles on the evening of a long day. */
import { newAccount } from '@/backend/accounts/account';
import { Clock } from '@/backend/clock';
import { newUnit } from '@/backend/drivers/applications';
import { startJourney } from '@/backend/journeys/journeys';
import { startService } from '@/backend/service';
import { DIRECTIONS } from '@/backend/town/trayectos';
import type { TownDirection } from '@/backend/town/trayectos';
import { recordFix, startUnit } from '@/backend/units/units';
import type { World } from '@/backend/world';
import { pointAlong } from '@/domain/geometry';
import { DAY_MS, dayStart } from '@/domain/venezuelaTime';

import { playDay, reportUsage, SECRET, signedInHomes, VEHICLES } from './people';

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
  playDay(world, people, clock.now());
  addDrivers(world);
  reportUsage();
  process.send?.({ apiUrl, homes });
}

/**
 * Adds real drivers to the simulated ones. Their positions arrive one after the other, as from
 * phones.
 */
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

void main();
