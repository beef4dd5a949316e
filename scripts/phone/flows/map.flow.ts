import { ONBOARDING_COMPLETE_KEY, PREFERRED_MODE_KEY } from '@/core/storage/keys';

import { flow, until } from '../flow';

flow(
  'vehicles move on the phone’s own map',
  async ({ memory, signIn, start }) => {
    await signIn('pasajera');
    memory.secure.set(ONBOARDING_COMPLETE_KEY, '1');
    const { views, diary, sees } = start({ launchUrl: 'kelto://passenger/tracking' });
    views.open();
    await sees('3 visibles');
    const isMoved = () => diary.calls.some(({ method }) => method === 'setCoordinates');
    await until('a vehicle that moves', isMoved);
  },
  { sim: true, simVehicles: 3 },
);

flow(
  'the home sets its map’s padding even before the map is ready',
  async ({ memory, signIn, start }) => {
    await signIn('pasajera');
    memory.secure.set(ONBOARDING_COMPLETE_KEY, '1');
    memory.secure.set(PREFERRED_MODE_KEY, 'passenger');
    const { views, sees } = start();
    views.open();
    await sees('Hola, Pasajera');
    const paddings = new Set<string>();
    await until('another padding', () => {
      for (const { view, props } of views.views()) {
        if (view === 'RNMapsMapView') paddings.add(JSON.stringify(props.mapPadding));
      }
      return paddings.size > 1;
    });
  },
);

flow('a trayecto opens on a map of its own', async ({ memory, signIn, start }) => {
  await signIn('mixta');
  memory.secure.set(PREFERRED_MODE_KEY, 'driver');
  const { views, sees, tap } = start();
  views.open();
  await tap('Operar con Kelto');
  const look = () => views.texts().find((text) => text.startsWith('Ver mapa de '));
  await until('a trayecto', () => look() !== undefined);
  await tap(look() ?? '');
  await sees('RECORRIDO');
  await until('its map', () => views.views().some(({ view }) => view === 'RNMapsMapView'));
});
