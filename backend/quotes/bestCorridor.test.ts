import { DIRECTIONS } from '../town/trayectos';
import type { World } from '../world';
import { bestCorridor } from './bestCorridor';

const clock = { now: () => 0 };
const town = { clock, life: { speed: 1 }, unitsOnRoute: () => [] } as unknown as World;
const REQUEST = { originLat: 0, originLng: 0, originLabel: 'Casa', partySize: 1 };
const [direction] = DIRECTIONS;
const place = (alongMeters: number, offMeters: number) => ({
  point: { lat: 0, lng: 0 },
  alongMeters,
  offMeters,
});

type Numbers = [cents: number, walkMeters: number, rideMeters: number];
const passage = (name: string, [cents, walkMeters, rideMeters]: Numbers) => ({
  name,
  direction: {
    ...direction!,
    trayecto: { ...direction!.trayecto, fareUsdCents: cents },
  },
  pickup: place(0, walkMeters),
  dropoff: place(rideMeters, 0),
});

test.each<[string, Numbers, Numbers]>([
  ['the short way around a ring', [80, 50, 2700], [80, 20, 14_000]],
  ['the cheaper one, if the other is only a little quicker', [60, 100, 3000], [75, 100, 2500]],
  ['the one at the door, even if it costs a little more', [75, 20, 3000], [60, 320, 3000]],
  ['the cheap one, rather than the one that leaves the town', [60, 300, 3000], [250, 0, 3000]],
])('chooses %s', (_, good, bad) => {
  const both = [passage('bad', bad), passage('good', good)];
  const moment = { running: null, shown: undefined };
  expect(bestCorridor(town, both, REQUEST, moment)?.name).toBe('good');
});
