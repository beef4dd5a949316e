import fastify from 'fastify';
import { gunzipSync } from 'node:zlib';

import { distanceMeters } from '@/domain/geometry';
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
  ['la c', 'La Cruz'],
  ['avenida la', 'Avenida La Paz'],
  ['la casa de la abuela', undefined],
  ['Caracas', undefined],
  [' ', undefined],
])('a search for "%s" finds only matching places, the best one first', (text, first) => {
  const found = searchPlaces(text);
  if (text === 'av') expect(found.every(({ name }) => name.startsWith('Avenida'))).toBe(true);
  else expect(found[0]?.name).toBe(first);
});

test('a search for the name of any point leads close to it, or to its street in that quarter', () => {
  for (let lat = 9.705; lat < 9.8; lat += 0.0013) {
    for (let lng = -63.235; lng < -63.14; lng += 0.0013) {
      const name = labelOf({ lat, lng });
      const [found] = searchPlaces(name);
      if (name.startsWith('Sector')) {
        expect(distanceMeters(found!.point, { lat, lng })).toBeLessThan(900);
      } else {
        const parts = found?.address.replace(', Maturín', '').split(', ');
        expect(parts?.toSorted()).toEqual(name.split(', ').toSorted());
      }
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
  for (const text of [
    'mi ca',
    home.address,
    home.address.slice(0, -4),
    'avenida juncal',
    'juncal',
  ]) {
    expect(first(text)?.id).toBe('casa');
  }
  expect(first('plaza')?.name).toMatch(/^Plaza/);
});

test.each([
  ['Centro, Avenida Juncal', 'centro', 'Centro'],
  ['Centro, Avenida Juncal', 'Centro, Maturín', 'Centro'],
  ['Sector Plaza Bolívar, Avenida Bolívar', 'plaza bol', 'Plaza Bolívar'],
  [
    'Sector Plaza Bolívar, Avenida Bolívar',
    'Sector Plaza Bolívar, Avenida Bolívar, Maturín',
    'Mi casa',
  ],
])('with a home at "%s", a search for "%s" finds "%s" first', (address, text, name) => {
  const home: SavedPlace = {
    id: 'casa',
    kind: 'CUSTOM',
    label: 'Mi casa',
    address,
    lat: 9.7476,
    lng: -63.1786,
  };
  expect(searchPlaces(text, { saved: [home] })[0]?.name).toBe(name);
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
  ['a square', { lat: 9.7449, lng: -63.1776 }, 'Plaza Bolívar, Centro'],
  ['a street near it', { lat: 9.7476, lng: -63.1786 }, 'Sector Plaza Bolívar, Avenida Bolívar'],
  [
    'a street without a landmark',
    { lat: 9.778, lng: -63.1945 },
    'Alto Paramaconi, Avenida Alirio Ugarte Pelayo',
  ],
  ['the outskirts', { lat: 9.8, lng: -63.3 }, 'Boquerón'],
])('%s has the same name in the app and in the service', (_, point, name) => {
  expect(labelOf(point)).toBe(name);
  expect(bestReverseLabel(namesOf(point))).toBe(name);
});

test('the app gets no name for a point outside the town', () => {
  expect(namesOf({ lat: 10.5, lng: -66.9 })).toEqual([]);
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
