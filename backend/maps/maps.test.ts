import fastify from 'fastify';
import { gunzipSync } from 'node:zlib';

import type { SavedPlace } from '@/domain/passengers';
import { bestReverseLabel } from '@/domain/placeLabels';

import { walkingWay } from '../town/roads';
import { directions } from './directions';
import { mapScript } from './mapScript';
import { labelOf, namesOf } from './places';
import { searchPlaces } from './search';

test.each([
  ['juanico', 'Juanico'],
  ['BOQUERON', 'Boquerón'],
  ['plaza bol', 'Plaza Bolívar'],
  ['av', undefined],
  ['centro comercial', 'Centro Comercial Tipuro'],
  ['Urb. La Floresta', 'La Floresta'],
  ['Avda. Bolívar', 'Avenida Bolívar'],
  ['CC Tipuro', 'Centro Comercial Tipuro'],
  ['Plaza Bolívar de Maturín', 'Plaza Bolívar'],
  ['el terminal de pasajeros', 'Terminal de Pasajeros'],
  ['Terminal, Maturín, Edo. Monagas, Venezuela', 'Terminal de Pasajeros'],
  ['Calle Monagas, Maturín, Monagas', 'Calle Monagas'],
  ['la universidad', 'Universidad de Oriente'],
  ['la casa de la abuela', undefined],
  ['Caracas', undefined],
  [' ', undefined],
])('a search for "%s" finds only matching places, the best one first', (text, first) => {
  const found = searchPlaces(text);
  if (text === 'av') expect(found.every(({ name }) => name.startsWith('Avenida'))).toBe(true);
  else expect(found[0]?.name).toBe(first);
});

test('a search for any address that the service gives out finds it first', () => {
  for (let lat = 9.705; lat < 9.8; lat += 0.0013) {
    for (let lng = -63.235; lng < -63.14; lng += 0.0013) {
      const address = bestReverseLabel(namesOf({ lat, lng }));
      expect(searchPlaces(address)[0]?.address).toBe(address);
    }
  }
});

test('the passenger’s own places are found by name and address, before others that match', () => {
  const home: SavedPlace = {
    id: 'casa',
    kind: 'CUSTOM',
    label: 'Mi casa',
    address: 'Avenida Juncal, Centro, Maturín, Monagas',
    lat: 9.7497,
    lng: -63.1842,
  };
  const withoutPoint: SavedPlace = { ...home, id: 'sin-punto', lat: undefined, lng: undefined };
  const first = (text: string) => searchPlaces(text, { saved: [withoutPoint, home] })[0];
  for (const text of ['mi ca', home.address, home.address.slice(0, -4), 'juncal']) {
    expect(first(text)?.id).toBe('casa');
  }
  // A quarter isn't replaced with a home in it.
  expect(first('Centro, Maturín')?.name).toBe('Centro');
  expect(first('plaza')?.name).toMatch(/^Plaza/);
});

test('a text that is longer than any address is cut, and repeated words count once', () => {
  const text = 'plaza bolivar '.repeat(30);
  expect(searchPlaces(`${text} en ninguna parte`)).toEqual(searchPlaces(text));
  expect(searchPlaces(text).map(({ name }) => name)).toContain('Plaza Bolívar');
});

test.each([
  ['a side street', { lat: 9.7575, lng: -63.1856 }, 'Comienza recto'],
  ['an avenue', { lat: 9.7497, lng: -63.1842 }, 'Comienza por Avenida Juncal'],
])('a walk on %s is only named after the street that it is on', (_, from, expected) => {
  const [route] = directions(walkingWay(from, { ...from, lng: from.lng + 0.0025 }));
  expect(route?.legs[0]?.steps[0]?.instruction).toBe(expected);
});

test.each([
  [{ lat: 9.7449, lng: -63.1776 }, 'Plaza Bolívar, Centro, Maturín'],
  [{ lat: 9.7688, lng: -63.1893 }, 'Avenida Alirio Ugarte Pelayo, Alto Paramaconi, Maturín'],
  [{ lat: 9.8, lng: -63.3 }, 'Boquerón, Maturín'],
  [{ lat: 10.5, lng: -66.9 }, ''],
])('%j is called "%s"', (point, label) => {
  expect(bestReverseLabel(namesOf(point))).toBe(label);
});

test('the label of a place on an avenue begins with the district, that of a square with its name', () => {
  expect(labelOf({ lat: 9.7688, lng: -63.1893 })).toBe(
    'Alto Paramaconi, Avenida Alirio Ugarte Pelayo',
  );
  expect(labelOf({ lat: 9.7449, lng: -63.1776 })).toBe('Plaza Bolívar, Centro');
});

const mockBuild = jest.fn(async () => ({ outputFiles: [{ text: 'map '.repeat(1000) }] }));
jest.mock('esbuild', () => ({ build: () => mockBuild() }));

test('after a failed build, the map script is built for the next page, and sent compressed', async () => {
  const server = fastify();
  mapScript(server);
  mockBuild.mockRejectedValueOnce(new Error('out of memory'));
  const ask = () =>
    server.inject({ url: '/maps/api/js?key=none', headers: { 'accept-encoding': 'gzip' } });
  expect((await ask()).statusCode).toBe(500);
  expect(gunzipSync((await ask()).rawPayload).toString()).toMatch(/^map /);
});
