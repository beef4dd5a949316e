import { Type } from '@sinclair/typebox';

import type { SavedPlace } from '@/domain/passengers';

import { Id, Latitude, Longitude, OneOf, Text } from '../http/schemas';
import type { Api } from '../http/server';
import { newId } from '../ids';
import type { Accounts } from './accounts';

const NewPlace = Type.Object({
  label: Text(1, 120),
  address: Text(1, 300),
  kind: OneOf('HOME', 'WORK', 'CUSTOM'),
  placeId: Type.Optional(Type.String({ maxLength: 300 })),
  lat: Type.Optional(Latitude),
  lng: Type.Optional(Longitude),
});

const MOST = 100;

/** Places that a passenger goes to again and again. */
export function savedPlaceCalls(api: Api, accounts: Accounts): void {
  api.get('/client/saved-places', async ({ account }) => account.savedPlaces);

  api.post('/client/saved-places', { schema: { body: NewPlace } }, async ({ account, body }) => {
    const known = account.savedPlaces.find((place) => isSame(place, body));
    if (known) return known;
    const place: SavedPlace = { id: newId('lugar'), ...body };
    // Only one home and one workplace are kept.
    const others = account.savedPlaces.filter(
      ({ kind }) => kind === 'CUSTOM' || kind !== place.kind,
    );
    accounts.update(account, { savedPlaces: [place, ...others].slice(0, MOST) });
    return place;
  });

  const byId = { schema: { params: Type.Object({ id: Id }) } };
  api.delete('/client/saved-places/:id', byId, async ({ account, params }) => {
    const savedPlaces = account.savedPlaces.filter(({ id }) => id !== params.id);
    accounts.update(account, { savedPlaces });
    return {};
  });
}

const isSame = (place: SavedPlace, sent: Omit<SavedPlace, 'id'>) =>
  (['kind', 'label', 'address', 'placeId', 'lat', 'lng'] as const).every(
    (field) => place[field] === sent[field],
  );
