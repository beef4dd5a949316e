import { Type } from '@sinclair/typebox';

import { Id } from '../http/schemas';
import type { Api } from '../http/server';
import { notFound } from '../refusal';
import { findTrayecto } from '../town/trayectos';
import type { World } from '../world';

const ById = { schema: { params: Type.Object({ id: Id }) } };

export function favoriteCalls(api: Api, world: World): void {
  const { accounts, units } = world;
  const kinds = [
    { path: 'units', field: 'favoriteUnits', exists: (id: string) => units.get(id) !== undefined },
    { path: 'routes', field: 'favoriteRoutes', exists: (id: string) => !!findTrayecto(id) },
  ] as const;

  api.get('/client/favorites', async ({ account }) => ({
    favoriteUnits: account.favoriteUnits
      .flatMap((id) => units.get(id) ?? [])
      .map(({ id, code, plate }) => ({ id, code, plate })),
    favoriteRoutes: account.favoriteRoutes
      .flatMap((id) => findTrayecto(id) ?? [])
      .map(({ id, code, name }) => ({ id, code, name })),
  }));

  for (const { path, field, exists } of kinds) {
    api.post(`/client/favorites/${path}/:id`, ById, async ({ account, params }) => {
      if (!exists(params.id)) throw notFound();
      accounts.update(account, { [field]: [...new Set([...account[field], params.id])] });
      return {};
    });

    api.delete(`/client/favorites/${path}/:id`, ById, async ({ account, params }) => {
      accounts.update(account, { [field]: account[field].filter((id) => id !== params.id) });
      return {};
    });
  }
}
