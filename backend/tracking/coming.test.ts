import { pointAlong } from '@/domain/geometry';

import { journeyOf, setJourney, startJourney } from '../journeys/journeys';
import { updateOffers } from '../journeys/offers';
import { secondsToBoard } from '../quotes/vehicles';
import type { RideWishes } from '../rides/ride';
import { boardPassenger, cancelRide, completeRide, createRide, matchRide } from '../rides/rides';
import { sampleRide } from '../seeds/sampleRide';
import { startService } from '../service';
import type { Service } from '../service';
import { signIn } from '../testing/people';
import type { Person } from '../testing/people';
import { DIRECTIONS, opposite } from '../town/trayectos';
import type { Unit } from '../units/unit';
import { pauseUnit, recordFix, resumeUnit, startUnit } from '../units/units';
import { unitsInSight } from './sight';

const [out] = DIRECTIONS;
const back = out && opposite(out);
if (!back) throw new Error('The town has no trayecto with a way back');
const { trayecto, zoneId } = out;
/** Somebody waits there for the next vehicle. */
const further = { ...pointAlong(out.line, 2000), label: 'Parada' };
/** The end of the way back, where the way out begins. */
const terminal = back.lengthMeters;

let service: Service;
let passenger: Person;
beforeAll(async () => {
  service = await startService({ port: 0, accessTokenSeconds: 864_000 });
  passenger = await signIn(service, 'pasajera');
});
beforeEach(() => service.reset());
afterAll(() => service.stop());

/** Records where a unit stands on the way back. */
function stand(unit: Unit, meters: number): void {
  const place = pointAlong(back?.line ?? [], meters);
  recordFix(service.world, unit, { ...place, speed: 0, accuracy: 5 });
}

/** A unit that comes to the terminal from the other side, perhaps with a passenger. */
async function arrivingUnit(id: string, meters: number, passengerId?: string): Promise<Unit> {
  const { world, clock } = service;
  const unit = world.units.get(id);
  if (!unit || !back) throw new Error('The seeds lost a unit');
  startUnit(world, unit, trayecto.id, pointAlong(back.line, 1000));
  startJourney(world, unit, { zoneId: back.zoneId });
  if (passengerId) {
    const from = { ...pointAlong(back.line, 1000), label: 'Parada' };
    const wishes = { origin: from, meetingPoint: from, direction: back.direction };
    const ride = createRide(world, passengerId, sampleRide(wishes));
    matchRide(world, ride, unit, journeyOf(world, unit)?.id);
    boardPassenger(world, ride);
  }
  await clock.advance(10 * 60_000);
  stand(unit, meters);
  return unit;
}

async function nextUnitId(): Promise<string> {
  const { lat, lng } = further;
  const here = `lat=${lat}&lng=${lng}&routeId=${trayecto.id}&targetZoneId=${zoneId}`;
  return (await passenger.call('GET', `/client/kelto/approach?${here}`)).data.nextUnitId;
}

test('vehicles leave a terminal in the order in which they came, and take passengers until then', async () => {
  const { world, clock } = service;
  const first = await arrivingUnit('unidad-mixta', terminal - 330, 'cuenta-recarga');
  const second = await arrivingUnit('unidad-sinfoto', terminal - 40);
  // The last passenger of the first vehicle only gets off after the second one has come.
  for (const ride of world.acceptedRides(first.id)) completeRide(world, ride);
  // The first one may seem to leave the zone around the terminal before it moves up.
  for (const meters of [380, 330, 0]) {
    await clock.advance(61_000);
    stand(first, terminal - meters);
    stand(second, terminal - 40);
  }
  await clock.advance(61_000);
  expect(await nextUnitId()).toBe(first.id);

  // Somebody who waits a little further on makes the first one later, but doesn't keep it busy.
  const near = { ...pointAlong(out.line, 200), label: 'Parada' };
  const other = createRide(
    world,
    'cuenta-vecindad-1',
    sampleRide({ origin: near, meetingPoint: near }),
  );
  matchRide(world, other, first, journeyOf(world, first)?.id);
  expect(await nextUnitId()).toBe(first.id);
  const ride = createRide(
    world,
    'cuenta-pasajera',
    sampleRide({ origin: further, meetingPoint: further }),
  );
  const offers = [second, first].map((unit) => updateOffers(world, unit).map(({ id }) => id));
  expect(offers).toEqual([[], [ride.id]]);

  // While the first one is full, people can get on the second one, and needn't wait until the first
  // one comes round again.
  setJourney(world, first, { manualFull: true });
  const wishes = { partySize: 1, exclusive: false, comfort: 'ANY' } as const;
  const waiting = { direction: out, point: further, walkSeconds: 0, ...wishes };
  expect(secondsToBoard(world, unitsInSight(world), waiting)).toBeLessThan(600);
  setJourney(world, first, { manualFull: false });

  // After a break, a vehicle queues anew.
  pauseUnit(world, first);
  resumeUnit(world, first);
  expect(await nextUnitId()).toBe(second.id);
});

test('the home, the planner and the drivers agree on the next vehicle of a terminal', async () => {
  const { world, clock } = service;
  const third = await arrivingUnit('unidad-conductor-1', terminal - 1000);
  const first = await arrivingUnit('unidad-mixta', terminal);
  const second = await arrivingUnit('unidad-sinfoto', terminal - 20);
  const ask = (who: string, place: RideWishes['meetingPoint']) =>
    createRide(world, who, sampleRide({ origin: place, meetingPoint: place }));

  /** The next vehicle according to the home and the planner, and whose driver is asked. */
  async function nextOnes() {
    const { data: quote } = await passenger.call('POST', '/client/ride-requests/preview', {
      originLat: further.lat,
      originLng: further.lng,
      originLabel: 'Parada',
      partySize: 1,
      city: 'Maturín',
      flexibleDropoff: true,
      automaticRouteId: trayecto.id,
      automaticTargetZoneId: zoneId,
    });
    const ride = ask('cuenta-pasajera', further);
    const units = [third, second, first].filter((unit) => updateOffers(world, unit).includes(ride));
    cancelRide(world, ride, '');
    const asked = units.map(({ id }) => id).join();
    return [await nextUnitId(), quote.automaticSelection?.unitId, asked];
  }
  const allSay = ({ id }: Unit) => [id, id, id];

  // The first driver can't be asked while they wait for somebody who gets on right there.
  await clock.advance(61_000);
  stand(first, terminal);
  const late = ask('cuenta-vecindad-1', { ...pointAlong(out.line, 20), label: 'Terminal' });
  matchRide(world, late, first, journeyOf(world, first)?.id);
  expect(await nextOnes()).toEqual(allSay(second));
  cancelRide(world, late, '');
  expect(await nextOnes()).toEqual(allSay(first));

  // The first one sets out while the third one arrives, which still has to drive to the very end.
  for (const meters of [30, 80, 130]) {
    await clock.advance(5000);
    recordFix(world, first, { ...pointAlong(out.line, meters), speed: 9, accuracy: 5 });
    stand(third, terminal - 480 + meters);
  }
  expect(await nextOnes()).toEqual(allSay(first));
  // The same if no other vehicle is there.
  pauseUnit(world, second);
  expect(await nextOnes()).toEqual(allSay(first));
});
