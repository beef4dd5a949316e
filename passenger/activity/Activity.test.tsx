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

test.each(['overview', 'movements'])('a trip to pay is found in the %s, and paid', async (view) => {
  const { rides } = service.world;
  const owed = rides.all().find(({ paymentStatus }) => paymentStatus === 'PENDING')!;
  // Longer ago than the period that is shown at first.
  rides.update(owed, { createdAt: service.clock.now() - 40 * DAY_MS });
  const { leadsTo } = await open();
  await screen.findByText('GASTADO EN MOVILIDAD');
  if (view === 'movements') fireEvent.press(screen.getByRole('tab', { name: 'Movimientos' }));
  press(view === 'movements' ? 'Por pagar' : /por pagar/);
  await screen.findByText('1 registro disponible');
  press(/Pago pendiente/);
  press('Pagar viaje');
  await leadsTo('/passenger/shared');
});

test('a long history comes in parts; another filter begins anew', async () => {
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
  ['the second address stands in', { status: 500 }, {}, 'GASTADO EN MOVILIDAD'],
  [
    'the second one’s own refusal counts',
    { status: 503 },
    { status: 500, message: 'Hoy no.' },
    'Hoy no.',
  ],
  [
    'the first one’s, when the second is outdated',
    { status: 404, message: 'No está.' },
    OLD,
    'No está.',
  ],
  ['both are outdated', OLD, OLD, 'La API de Actividad necesita actualizarse.'],
])('%s', async (_case, first, second, text) => {
  service.faults.always(FIRST, first);
  service.faults.always(SECOND, second);
  await open();
  await screen.findByText(text);
});

test('a failed look leaves the figures alone and says so', async () => {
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

test('texts of figures and codes', () => {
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
