import { fireEvent, screen, waitFor } from 'expo-router/testing-library';

import type { ActivityEntry } from '@/domain/money';
import { DAY_MS } from '@/domain/venezuelaTime';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { Activity } from './Activity';
import { actionOf } from './ActivityDetails';
import { number, shortMoney, statusLabel } from './texts';

const service = serviceInTests();
const FIRST = '/client/activity';
const SECOND = '/client/trips';

const open = () =>
  openScreen('passenger/(tabs)/activity', Activity, {
    as: 'pasajera@example.com',
    neighbours: ['passenger/(tabs)/shared'],
  });
const press = (name: string | RegExp) => fireEvent.press(screen.getByRole('button', { name }));

test.each(['overview', 'movements'])(
  'an unpaid trip can be found and paid from the %s',
  async (view) => {
    const { rides } = service.world;
    const owed = rides.all().find(({ paymentStatus }) => paymentStatus === 'PENDING')!;
    // Older than the period that is shown at first.
    rides.update(owed, { createdAt: service.clock.now() - 40 * DAY_MS });
    const { leadsTo } = await open();
    await screen.findByText('GASTADO EN MOVILIDAD');
    if (view === 'movements') fireEvent.press(screen.getByRole('tab', { name: 'Movimientos' }));
    press(view === 'movements' ? 'Por pagar' : /por pagar/);
    await screen.findByText('1 registro disponible');
    press(/Pago pendiente/);
    press('Pagar viaje');
    await leadsTo('/passenger/shared');
  },
);

test('a long history is shown in parts, and a new filter starts again with the first', async () => {
  await open();
  await screen.findByText('GASTADO EN MOVILIDAD');
  fireEvent.press(screen.getByRole('tab', { name: 'Movimientos' }));
  press('1 año');
  await screen.findByText(/registros disponibles/);
  const rows = () => screen.getAllByRole('button', { expanded: false }).length;
  expect(rows()).toBe(20);
  press('Mostrar más registros');
  expect(rows()).toBeGreaterThan(20);
  press('Por pagar');
  press('Todos');
  expect(rows()).toBe(20);
});

const OLD = { body: '{"ok":true,"data":{"currentHistoryVersion":"2"}}' };

test.each([
  [
    'the second address answers if the first one fails',
    { status: 500 },
    {},
    'GASTADO EN MOVILIDAD',
  ],
  [
    'the second failure is reported if both fail',
    { status: 503 },
    { status: 500, message: 'Hoy no.' },
    'Hoy no.',
  ],
  [
    'the first failure is reported if the second answer is outdated',
    { status: 404, message: 'No está.' },
    OLD,
    'No está.',
  ],
  [
    'the app says so if both answers are outdated',
    OLD,
    OLD,
    'La API de Actividad necesita actualizarse.',
  ],
])('%s', async (_case, first, second, text) => {
  service.faults.always(FIRST, first);
  service.faults.always(SECOND, second);
  await open();
  await screen.findByText(text);
});

test('a failed refresh is reported and leaves the figures on the screen', async () => {
  await open();
  await screen.findByText('GASTADO EN MOVILIDAD');
  service.faults.always(FIRST, { status: 500 });
  service.faults.always(SECOND, { status: 500 });
  press('7 días');
  await screen.findByText('No pudimos actualizar');
  press('30 días');
  await screen.findByText('No se pudo actualizar. Toca para reintentar.');
  screen.getByText('GASTADO EN MOVILIDAD');
  service.faults.clear();
  press(/Toca para reintentar/);
  await waitFor(() => expect(screen.queryByText(/Toca para reintentar/)).not.toBeOnTheScreen());
});

const trip = { kind: 'TRIP', status: 'COMPLETED', paymentStatus: 'PENDING', requestId: 'r' };

test.each([
  [{ ...trip, paymentMethod: 'PAGO_MOVIL' }, 'Pagar viaje'],
  [{ ...trip, paymentMethod: 'CASH' }, 'Ver viaje'],
  [{ ...trip, source: 'SHARED', ticketId: 't' }, 'Abrir caso'],
  [{ kind: 'RECHARGE' }, 'Ver saldo'],
  [{ kind: 'REFUND' }, undefined],
])('%j leads to "%s"', (entry, label) => {
  expect(actionOf(entry as ActivityEntry)?.label).toBe(label);
});

test('amounts and status codes have readable texts', () => {
  expect([0.2, 7.5, 25, 1500].map(shortMoney)).toEqual(['0.2', '7.5', '25', '1.5k']);
  expect([12, 12.34].map(number)).toEqual(['12', '12,3']);
  const statuses: [string, string][] = [
    ['completed', 'TRIP'],
    ['PAID', 'RECHARGE'],
    ['PICKED_UP', 'TRIP'],
    ['', 'TRIP'],
  ];
  expect(statuses.map(([status, kind]) => statusLabel(status, kind))).toEqual([
    'Completado',
    'Acreditada',
    'En curso',
    'Registrado',
  ]);
});
