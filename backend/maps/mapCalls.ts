import { Type } from '@sinclair/typebox';

import type { Point } from '@/domain/geometry';

import { Latitude, Longitude } from '../http/schemas';
import type { Api } from '../http/server';
import { badInput, notFound } from '../refusal';
import { pointFrom } from '../town/pointText';
import { drivingWay, walkingWay } from '../town/roads';
import { asDriven } from '../tracking/vehicleWay';
import type { World } from '../world';
import { directions } from './directions';
import { namesOf } from './places';
import { findPlace, searchPlaces } from './search';
import type { KnownPlace } from './search';

const Somewhere = Type.Object({ lat: Latitude, lng: Longitude });
const Search = Type.Object({
  input: Type.String(),
  lat: Type.Optional(Latitude),
  lng: Type.Optional(Longitude),
});
const Way = Type.Object({
  origin: Type.String(),
  destination: Type.String(),
  mode: Type.Optional(Type.String()),
});

/**
 * The map's searches. They are answered from a small table of the town and the passenger's saved
 * places, without any outside service.
 */
export function mapCalls(api: Api, world: World): void {
  api.get('/maps/autocomplete', { schema: { querystring: Search } }, async ({ account, query }) => {
    const { input, lat, lng } = query;
    const near = lat !== undefined && lng !== undefined ? { lat, lng } : undefined;
    return searchPlaces(input, { near, saved: account.savedPlaces })
      .slice(0, 6)
      .map(({ id, name, address }) => ({
        placeId: id,
        description: address,
        mainText: name,
        secondaryText: address.replace(`${name}, `, ''),
      }));
  });

  const byId = { schema: { querystring: Type.Object({ placeId: Type.String() }) } };
  api.get('/maps/place-details', byId, async ({ account, query }) => {
    const place = findPlace(query.placeId, account.savedPlaces);
    if (!place) throw notFound('No encontramos ese lugar.');
    return located(place);
  });

  const byAddress = { schema: { querystring: Type.Object({ address: Type.String() }) } };
  api.get('/maps/geocode', byAddress, async ({ account, query }) =>
    searchPlaces(query.address, { saved: account.savedPlaces }).slice(0, 5).map(located),
  );

  api.get('/maps/reverse', { schema: { querystring: Somewhere } }, async ({ query }) =>
    namesOf(query),
  );

  api.get('/maps/directions', { schema: { querystring: Way } }, async ({ account, query }) => {
    const [from, to] = [askedPoint(query.origin), askedPoint(query.destination)];
    if (query.mode === 'walking') return directions(walkingWay(from, to));
    return directions(asDriven(world, account.id, to, drivingWay(world.life, from, to)));
  });
}

const located = ({ id, name, address, point, isOwn }: KnownPlace) => ({
  ...point,
  formattedAddress: address,
  placeId: id,
  ...(isOwn && name !== address && { savedAs: name }),
});

export function askedPoint(text: string): Point {
  const point = pointFrom(text);
  if (Math.abs(point.lat) <= 90 && Math.abs(point.lng) <= 180) return point;
  throw badInput('No pudimos ubicar ese punto en el mapa.');
}
