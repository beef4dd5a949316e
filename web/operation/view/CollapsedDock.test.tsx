import { screen } from 'expo-router/testing-library';

import type { JourneyCandidate } from '@/domain/journeys';
import { readJourney } from '@/driver/journey/readJourney';
import { serviceInTests } from '@/testing/serviceInTests';
import { AT_WORK, openWebOperation } from '@/testing/webOperation';

import { MessageBar } from './AlertStrip';
import { CollapsedDock } from './CollapsedDock';

serviceInTests();

test('a new request stays in sight while somebody is aboard, also with a message or an open panel', async () => {
  const show = await openWebOperation(
    <>
      <MessageBar />
      <CollapsedDock />
    </>,
  );
  const request = (requestId: string) =>
    ({ requestId, pickupEtaMinutes: 2, pickup: { lat: 9.75, lng: -63.17 } }) as JourneyCandidate;
  const ana = { id: 'Ana', requestId: 'Ana', passengerName: 'Ana', status: 'BOARDED' as const };
  await show({
    ...AT_WORK,
    journey: readJourney({ id: 'recorrido', status: 'ACTIVE', passengers: [ana] }),
    message: 'Completa los viajes activos antes de pausar.',
    paymentAlerts: [{ id: 'pago', name: 'Ana', avatarUrl: null, method: 'Saldo', amount: '$0.60' }],
  });
  // It is above the map and in the dock.
  expect(screen.getAllByText('Completa los viajes activos antes de pausar.')).toHaveLength(2);
  await show({ candidates: [request('Luis')] });
  screen.getByText('Completa los viajes activos antes de pausar.');
  screen.getByText('1 solicitud · Toca para verla');
  await show({ expanded: true, candidates: [request('Luis'), request('Rosa')] });
  screen.getByText('2 solicitudes · Revísalas abajo');
  // With the seats closed, the dock says why no requests come.
  const full = { id: 'recorrido', status: 'ACTIVE' as const, manualFull: true, passengers: [ana] };
  await show({ message: '', awake: true, journey: readJourney(full) });
  screen.getByText('Sin pasajeros nuevos. Abre los cupos cuando haya puestos.');
  await show({ online: false });
  screen.getByText('Pantalla activa · Recuperando GPS / conexión');
});
