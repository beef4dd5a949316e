/*
 * Opens the agenda preview on the home screen with prepared answers for the agenda's path, and
 * checks the counts, the date used and the message on failure. Each test sets its answer before
 * opening the screen, because the preview asks for the agenda as soon as it is shown.
 */
import { fireEvent, screen } from 'expo-router/testing-library';

import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import DriverSchedulePreview from './DriverSchedulePreview';

const service = serviceInTests();
const AGENDA = '/driver/scheduled-rides';
const DAY_MS = 86_400_000;

/**
 * The days count from the phone's present time, so 0 means now. The changes come last and replace
 * the defaults.
 */
const ride = (id: string, days: number, changes = {}) => ({
  id,
  mine: true,
  status: 'ACCEPTED',
  scheduledAt: new Date(Date.now() + days * DAY_MS).toISOString(),
  ...changes,
});
const open = (as: string) =>
  openScreen('home', DriverSchedulePreview, { as, neighbours: ['agenda'] });

test('shows how many rides are promised and on offer, and opens the agenda', async () => {
  // One ride is on offer and two count as promised. The next commitment is the one from 'Centro',
  // because a MATCHED ride is not announced as next; its missing destination is shown as
  // 'Destino'.
  const items = [
    ride('offer', 1, { mine: false, status: 'PENDING' }),
    ride('under way', 3, { status: 'MATCHED' }),
    ride('next week', 7, { originLabel: 'Centro' }),
    ride('over', 0, { status: 'COMPLETED' }),
    { id: 'no time', mine: true, status: 'ACCEPTED' },
  ];
  service.faults.always(AGENDA, {
    status: 200,
    body: JSON.stringify({ ok: true, data: { items } }),
  });
  const { leadsTo } = await open('mixta@example.com');
  await screen.findByText('1 hoy · 1 próximos');
  expect(screen.getByText('1 reserva disponible')).toBeOnTheScreen();
  expect(screen.getByText('Centro → Destino')).toBeOnTheScreen();
  fireEvent.press(screen.getByLabelText('Ver próximo compromiso'));
  await leadsTo('/agenda');
});

test('uses the service’s date, even on a phone whose clock is a day behind', async () => {
  // The service is now a day ahead, so a ride one day from the phone's present is due today, and
  // one two days away is upcoming. By the phone's date, neither would be today's.
  await service.clock.advance(DAY_MS);
  const items = [ride('today', 1), ride('tomorrow', 2)];
  service.faults.always(AGENDA, { body: JSON.stringify({ ok: true, data: { items } }) });
  await open('mixta@example.com');
  await screen.findByText('1 hoy · 1 próximos');
});

test('an agenda that can’t be loaded says so, instead of looking empty', async () => {
  service.faults.always(AGENDA, { status: 500 });
  await open('mixta@example.com');
  // The row for free rides shows its general text here, without a count that could be taken for
  // zero.
  await screen.findByText('Agenda no disponible · abrir para reintentar');
  expect(screen.getByText('Ver reservas disponibles')).toBeOnTheScreen();
});
