import { act, fireEvent, screen } from 'expo-router/testing-library';
import type { ReactNode } from 'react';

import { openDemoRun } from '@/backend/demo/demoRuns';
import { api } from '@/core/api/client';
import { passengerKeys } from '@/core/data/keys';
import { passengerQueries } from '@/core/data/queryClient';
import { locationControls } from '@/device/location/index.simulated';
import type { PublishedRoute } from '@/domain/corridors';
import type { NextInterest } from '@/domain/rides';
import { KeltoSpotlightProvider } from '@/passenger/shell/tour/KeltoSpotlightProvider';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { HomeScreen } from './HomeScreen';

const service = serviceInTests({ sim: true });

const Frame = ({ children }: { children: ReactNode }) => (
  <KeltoSpotlightProvider userId="">{children}</KeltoSpotlightProvider>
);
const open = () =>
  openScreen('passenger/(tabs)/index', HomeScreen, {
    as: 'pasajera@example.com',
    neighbours: [
      'passenger/(tabs)/routes/index',
      'passenger/automatic-request',
      'passenger/quick-request',
    ],
    Frame,
  });
const press = (name: string | RegExp) => fireEvent.press(screen.getByRole('button', { name }));

test('a passenger sees what comes, how far the walk is, and asks for a seat', async () => {
  const { leadsTo } = await open();
  await screen.findByText(/^Próximo Kelto · \d+ min · \d+ puestos$/);
  await screen.findByRole('button', { name: /^Estás fuera del trayecto\. A pie\. \d+ m/ });
  press('Solicitar Kelto');
  await leadsTo('/passenger/automatic-request');
});

test('two taps lead from a vehicle that comes to a seat in it', async () => {
  const { leadsTo, layOut } = await open();
  await screen.findByText(/^Próximo Kelto/);
  layOut();
  const coming = await screen.findAllByRole('button', { name: /min de llegada estimada/ });
  fireEvent.press(coming.at(-1)!);
  fireEvent.press(await screen.findByRole('button', { name: 'Solicitar' }));
  await leadsTo('/passenger/quick-request');
});

test('who refuses the position is told why it matters, and sees vehicles all the same', async () => {
  locationControls.answerPermission('deny');
  await open();
  await screen.findByText('Permite el acceso a tu ubicación');
  await screen.findByText(/ unidades · \d+ puestos · en vivo$/);

  locationControls.answerPermission('grant');
  press('Actualizar ubicación');
  await screen.findByText(/^Próximo Kelto/);
});

test('a trial run shows its own vehicles, and gives a seat in one', async () => {
  const run = { scope: 'INDIVIDUAL', direction: 'BOTH', minutes: 10 } as const;
  openDemoRun(service.world, 'cuenta-pasajera', run);
  const { leadsTo, layOut } = await open();
  await screen.findByText(/ · DEMO$/);
  layOut();
  const coming = await screen.findAllByRole('button', { name: /min de llegada estimada/ });
  fireEvent.press(coming.at(-1)!);
  fireEvent.press(await screen.findByRole('button', { name: 'Solicitar' }));
  await leadsTo('/passenger/quick-request');
});

test('a search that goes on is shown, and ends where the passenger ends it', async () => {
  const user = service.world.accounts.find('pasajera@example.com')!;
  await open();
  await screen.findByText(/^Próximo Kelto/);
  const [route] = await api<PublishedRoute[]>('/client/routes/search');
  const { id: routeId, directions } = route!;
  const { targetZoneId } = directions[0];
  const wishes = { routeId, targetZoneId, seats: 4, comfort: 'ANY' } as const;
  const interest = await api<NextInterest>('/client/kelto/next-interest', {
    method: 'POST',
    body: JSON.stringify({ ...wishes, lat: 9.7509, lng: -63.1766, minutes: 15 }),
  });
  const search = { ...wishes, routeName: 'Juncal', directions: '[]', payment: 'CASH' };
  const keys = { interest: passengerKeys.nextInterest, search: passengerKeys.automaticSearch };
  act(() => {
    passengerQueries.setQueryData([...keys.interest, user.id], interest);
    passengerQueries.setQueryData([...keys.search, user.id], {
      ...search,
      demoRunId: '',
      excludeUnitId: '',
      expiresAt: interest.expiresAt,
    });
  });
  await screen.findByRole('button', { name: /^(Buscando tu KELTO|Revisar viaje)/ });

  press('Cancelar búsqueda de KELTO');
  await screen.findByRole('button', { name: 'Solicitar Kelto' });
  expect(await api('/client/kelto/next-interest')).toBeNull();
});
