import type { PublishedDirection, PublishedRoute } from '@/domain/corridors';

import { directionPlaceName, naturalPlaceName, routeDetails } from './routeDetails';

test.each([
  ['  Plaza   Bolívar , Maturín', 'Plaza Bolívar'],
  ['QR2F+7X Maturín', undefined],
  ['QR2F+7X', undefined],
  ['C1+22 Centro', 'C1+22 Centro'],
  ['-63.17', undefined],
  ['23 de Enero', '23 de Enero'],
  [' , Maturín', undefined],
])('the natural name of "%s" is %s', (text, expected) => {
  expect(naturalPlaceName(text)).toBe(expected);
});

test('a direction is named after its own end or, without one, after the trayecto’s', () => {
  const toward = (route: Partial<PublishedRoute>, sense: string, told?: string) =>
    directionPlaceName(route, sense, told);
  const name = 'Centro → La Cruz';
  expect(toward({ name }, 'IDA', 'Tipuro, Maturín')).toBe('Tipuro');
  expect(toward({ name, destination: 'Juanico' }, 'IDA', '9.75')).toBe('Juanico');
  expect(toward({ name }, 'IDA')).toBe('La Cruz');
  expect(toward({ name }, 'VUELTA')).toBe('Centro');
  expect(toward({ name: 'Semi-directo' }, 'IDA')).toBeUndefined();
});

test('the trayecto’s own figures are only used for the outbound direction', () => {
  const route = { distanceKm: 12.43, durationMinutes: 31 } as PublishedRoute;
  const way = (fields: object) => routeDetails(route, fields as PublishedDirection);
  expect(way({ direction: 'IDA', fareUsdCents: 150 })).toMatchObject({
    name: 'Trayecto KELTO',
    distance: '12,4 km',
    duration: '31 min aprox.',
    fare: '$1.50 / puesto',
  });
  const back = way({ direction: 'VUELTA', durationSeconds: 61, fareUsdCents: 150.5 });
  expect(back).toMatchObject({ distance: undefined, duration: '2 min aprox.', fare: undefined });
});
