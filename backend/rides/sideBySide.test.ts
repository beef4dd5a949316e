import { startJourney } from '../journeys/journeys';
import { acceptRide } from '../journeys/offers';
import { book } from '../reservations/booking';
import { sampleRide } from '../seeds/sampleRide';
import { startService } from '../service';
import type { Service } from '../service';
import { signIn } from '../testing/people';
import type { Person } from '../testing/people';
import { DIRECTIONS } from '../town/trayectos';
import type { Unit } from '../units/unit';
import { startUnit } from '../units/units';
import type { Ride } from './ride';
import { arriveAtPickup, createRide } from './rides';

const [direction] = DIRECTIONS;
const MINUTE_MS = 60_000;

let service: Service;
let people: Record<'passenger' | 'driver' | 'rival', Person>;
let units: [Unit, Unit];
let ride: Ride;

beforeAll(async () => {
  service = await startService({ port: 0, accessTokenSeconds: 86_400 });
  const [passenger, driver, rival] = await Promise.all(
    ['pasajera', 'mixta', 'conductor'].map((who) => signIn(service, who)),
  );
  people = { passenger, driver, rival } as typeof people;
});
beforeEach(() => {
  service.reset();
  service.world.ledger.move('regalo', 'kelto', 'wallet/cuenta-pasajera', 5000);
  units = [atWork('unidad-mixta'), atWork('unidad-conductor-1')];
  ride = createRide(service.world, 'cuenta-pasajera', sampleRide());
});
afterAll(() => service.stop());

function atWork(id: string): Unit {
  const unit = service.world.units.get(id);
  if (!unit || !direction) throw new Error('The seeds lost a unit');
  startUnit(service.world, unit, direction.trayecto.id, direction.line[0] ?? { lat: 0, lng: 0 });
  startJourney(service.world, unit, { zoneId: direction.zoneId, seatCapacity: 1 });
  return unit;
}

type Who = keyof typeof people;
type Call = [who: Who, method: string, path: string, body?: object];
/** Sends all calls at once. The statuses are sorted, since any of the calls may come first. */
async function together(...calls: Call[]): Promise<number[]> {
  const answers = calls.map(([who, ...call]) => people[who].call(...call));
  return (await Promise.all(answers)).map(({ status }) => status).sort();
}
const accept = (who: 'driver' | 'rival', { id }: Ride = ride): Call => {
  const unit = units[who === 'driver' ? 0 : 1];
  return [who, 'POST', `/driver/units/${unit.id}/kelto-candidates/${id}/accept`];
};
const cancel = (): Call => ['passenger', 'DELETE', `/client/ride-requests/${ride.id}`];

test('only one of two drivers gets a passenger, and only one of two passengers the last seat', async () => {
  expect(await together(accept('driver'), accept('rival'))).toEqual([200, 409]);
  const free = ride.unitId === units[0].id ? 'rival' : 'driver';
  const rides = ['otra', 'tercera'].map((id) => createRide(service.world, id, sampleRide()));
  expect(await together(...rides.map((each) => accept(free, each)))).toEqual([200, 409]);
  // The same driver accepts on two phones.
  const taken = rides.find(({ status }) => status === 'MATCHED');
  expect(await together(accept(free, taken), accept(free, taken))).toEqual([200, 200]);
});

test('a passenger who cancels while the driver acts is never both cancelled and aboard', async () => {
  const [early, late] = await together(cancel(), accept('driver'));
  expect([early, [200, 409].includes(late ?? 0)]).toEqual([200, true]);
  expect(ride.status).toBe('CANCELLED');
  expect(service.world.acceptedRides(units[0].id)).toEqual([]);

  ride = createRide(service.world, 'cuenta-pasajera', sampleRide());
  acceptRide(service.world, units[0], ride);
  arriveAtPickup(service.world, ride);
  const board = `/driver/units/${units[0].id}/kelto-stops/subida-${ride.id}/complete`;
  expect(await together(cancel(), ['driver', 'POST', board])).toEqual([200, 409]);
});

test('a driver who boards a passenger who has just cancelled is told that the journey has changed', async () => {
  acceptRide(service.world, units[0], ride);
  arriveAtPickup(service.world, ride);
  await together(cancel());
  const stop = `/driver/units/${units[0].id}/kelto-stops/subida-${ride.id}`;
  for (const action of ['complete', 'arrive']) {
    const { message } = await people.driver.call('POST', `${stop}/${action}`);
    expect(message).toBe('El recorrido cambió. Actualízalo antes de continuar.');
  }
});

test('a driver can’t end the workday and accept a ride at the same time', async () => {
  const stop: Call = ['driver', 'POST', `/driver/units/${units[0].id}/stop`];
  expect(await together(accept('driver'), stop)).toEqual([200, 409]);
  const isWorking = units[0].workday !== null;
  expect(ride.status).toBe(isWorking ? 'MATCHED' : 'SEARCHING');
});

test('a reservation goes to only one driver, and can’t be both activated and cancelled', async () => {
  const { world, clock } = service;
  const passenger = world.accounts.get('cuenta-pasajera')!;
  await together(cancel());
  const [reservation] = book(
    world,
    passenger,
    { id: 'cotizacion', wishes: sampleRide() },
    {
      scheduledAt: clock.now() + 10 * MINUTE_MS,
      preference: 'ANY',
      frequency: 'ONCE',
      occurrenceCount: 1,
      fallbackAllowed: false,
    },
  );
  const take = (who: 'driver' | 'rival'): Call => {
    const { id: unitId } = units[who === 'driver' ? 0 : 1];
    return [who, 'POST', `/driver/scheduled-rides/${reservation?.id}/accept`, { unitId }];
  };
  expect(await together(take('driver'), take('rival'))).toEqual([200, 409]);

  const path = `/client/scheduled-rides/${reservation?.id}`;
  const activate: Call = ['passenger', 'POST', `${path}/activate`];
  expect(await together(activate, ['passenger', 'DELETE', path])).toEqual([200, 409]);
  const isRiding = reservation?.state === 'ACTIVATED';
  expect(world.liveRidesOfPassenger(passenger.id)).toHaveLength(isRiding ? 1 : 0);
});
