import { serviceNow } from '@/core/api/serviceTime';
import { encodePolyline } from '@/domain/geometry';

import { withArrival, withPace } from './arrival';
import type { ShownUnit } from './shownUnits';

/** A road that leads north. The passenger stands 2 km from its start. */
const north = (meters: number) => ({ lat: 9.7 + meters / 111_195, lng: -63.17 });
const way = encodePolyline([north(0), north(4000)]);
const point = { latitude: north(2000).lat, longitude: -63.17 };
const quickPath = [{ id: 'ida', polyline: way, from: north(0), to: north(4000) }];
const wayBack = [
  {
    id: 'vuelta',
    polyline: encodePolyline([north(4000), north(0)]),
    from: north(4000),
    to: north(0),
  },
];

const returning = {
  quickPath: [
    {
      ...quickPath[0],
      polyline: encodePolyline([north(0), north(4000), north(1000)]),
      to: north(1000),
    },
  ],
};

const unit = (meters: number, more: object = {}, secondsAgo = 3): ShownUnit => ({
  ...north(meters),
  id: 'a',
  status: 'ACTIVE',
  lastSeenAt: new Date(serviceNow() - secondsAgo * 1000).toISOString(),
  quickPath: quickPath as never,
  ...more,
});
/** The service said four minutes when the vehicle was 1200 m away. */
const answered = withPace(unit(800, { etaMinutes: 4, etaLabel: '4 min' }), point);

test.each<[string, ShownUnit, string | undefined]>([
  ['where the service saw it', answered, '4 min'],
  ['that picks up others first', withPace(unit(1200, { etaMinutes: 6 }), point), '6 min'],
  ['650 m further on', { ...answered, ...north(1450) }, '2 min'],
  [
    'that comes back along the same street',
    withPace(unit(2900, { etaMinutes: 9, etaLabel: '9 min' }), point),
    '9 min',
  ],
  [
    'on a street that its path uses twice',
    withPace(unit(3000, { ...returning, etaMinutes: 9, etaLabel: '9 min' }), point),
    '9 min',
  ],
  ['whose driver is away', withPace(unit(800), point), '—'],
  ['that has passed since', { ...answered, ...north(2040) }, 'Ya pasó'],
  [
    'that was just passing when the service said one minute',
    { ...withPace(unit(2001, { etaMinutes: 1, etaLabel: '1 min' }), point), ...north(2200) },
    'Ya pasó',
  ],
  [
    'that has turned since it passed',
    { ...withPace(unit(3900), point), quickPath: wayBack as never },
    undefined,
  ],
  ['that stands beside the passenger', { ...answered, ...north(2040), speed: 0 }, '0 min'],
  [
    'that has been silent for a while',
    { ...answered, lastSeenAt: unit(0, {}, 50).lastSeenAt },
    '—',
  ],
  ['known from the channel alone', unit(1400), undefined],
])('the arrival of a vehicle %s', (_name, vehicle, expected) => {
  expect(withArrival(vehicle, point).etaLabel).toBe(expected);
});

test('there is no arrival time at a place that is unknown or far from the line', () => {
  expect(withArrival(answered, null)).toMatchObject({ etaLabel: '—', distanceKm: undefined });
  const caracas = { latitude: 10.49, longitude: -66.88 };
  expect(withArrival(answered, caracas)).toMatchObject({ etaLabel: '—', etaMinutes: undefined });
});
