import { Type } from '@sinclair/typebox';

import type { FavoriteDriver } from '@/domain/passengers';

import { Id } from '../http/schemas';
import type { Api } from '../http/server';
import { notFound } from '../refusal';
import { findTrayecto } from '../town/trayectos';
import type { World } from '../world';

const ById = { schema: { params: Type.Object({ id: Id }) } };

export function favoriteCalls(api: Api, world: World): void {
  const { accounts, units } = world;
  const kinds = [
    {
      path: 'favorites/units',
      field: 'favoriteUnits',
      exists: (id: string) => units.get(id) !== undefined,
    },
    {
      path: 'favorites/routes',
      field: 'favoriteRoutes',
      exists: (id: string) => !!findTrayecto(id),
    },
    {
      path: 'favorite-drivers',
      field: 'favoriteDrivers',
      exists: (id: string) => !!accounts.get(id)?.driver,
    },
  ] as const;

  api.get('/client/favorites', async ({ account }) => ({
    favoriteUnits: account.favoriteUnits
      .flatMap((id) => units.get(id) ?? [])
      .map(({ id, code, plate }) => ({ id, code, plate })),
    favoriteRoutes: account.favoriteRoutes
      .flatMap((id) => findTrayecto(id) ?? [])
      .map(({ id, code, name }) => ({ id, code, name })),
  }));

  api.get('/client/favorite-drivers', async ({ account }) =>
    account.favoriteDrivers.flatMap((id): FavoriteDriver[] => {
      const driver = accounts.get(id);
      if (!driver?.driver) return [];
      const [unit] = world.unitsOfDriver(id);
      return [
        {
          id,
          name: driver.name,
          approved: true,
          city: driver.driver.city,
          ...(unit && { unit: { plate: unit.plate, code: unit.code } }),
        },
      ];
    }),
  );

  for (const { path, field, exists } of kinds) {
    api.post(`/client/${path}/:id`, ById, async ({ account, params }) => {
      if (!exists(params.id)) throw notFound();
      accounts.update(account, { [field]: [...new Set([...account[field], params.id])] });
      return {};
    });

    api.delete(`/client/${path}/:id`, ById, async ({ account, params }) => {
      accounts.update(account, { [field]: account[field].filter((id) => id !== params.id) });
      return {};
    });
  }
}
