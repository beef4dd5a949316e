/*
 * Renders the agenda screen and drives it as a driver would, while the service, the phone's
 * notifications, the app state and the system alerts are simulated. Some tests work on the
 * service's seed data; the others replace the agenda's answer through `answerWith`. Accepting and
 * releasing take two steps, since a button on the card only opens an alert and the request leaves
 * when the alert is answered. Faults for those requests must therefore be set before the alert is
 * answered.
 */
import { act, fireEvent, screen, waitFor, within } from 'expo-router/testing-library';

import { appStateControls } from '@/device/app-state/index.simulated';
import {
  notifications,
  notificationsControls as phone,
} from '@/device/notifications/index.simulated';
import { systemAlertControls } from '@/device/system-alert/index.simulated';
import { promiseTag } from '@/domain/messages';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import Agenda from './Agenda';

const service = serviceInTests();
const AGENDA = '/driver/scheduled-rides';
const DAY_MS = 86_400_000;

/**
 * `params` stand for the route's parameters, so `{ tab: 'AVAILABLE' }` opens the offers directly.
 * The default account is the one with the promised reservation.
 */
const open = (params = {}, as = 'mixta@example.com') =>
  openScreen('agenda', Agenda, { as, params });
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));
/**
 * Answering an alert runs its `onPress`, which updates the screen's state, hence the `act`.
 */
const answer = (text: string) => act(() => systemAlertControls.press(text));
const button = (name: string) => screen.getByRole('button', { name });
/** The reservation that the seed data has accepted for the next hour. */
const promised = () => service.world.reservations.all().find(({ state }) => state === 'ACCEPTED')!;

/** Shows a notification about a reservation on the driver's phone. */
function notify(reservationId: string): void {
  // The tag is built from the account and the reservation, so the screen can find this
  // notification again and remove it.
  const tag = promiseTag('cuenta-mixta', reservationId);
  phone.setPermission('granted');
  notifications.presentInForeground();
  phone.receive({ title: 'Tu viaje reservado', body: 'Responde en tu agenda', tag, data: { tag } });
}

test('a reservation is confirmed, and then released although the response is lost', async () => {
  await open();
  await screen.findByText('Comprometido');
  press('Confirmar mi asistencia');
  await screen.findByText('Tú: confirmada');

  const { id } = promised();
  notify(id);
  expect(phone.shown()).toHaveLength(1);
  // The buttons are disabled while the confirmation is still being sent. A press at that time
  // would do nothing, and no alert would open.
  await waitFor(() => expect(button('Liberar compromiso')).toBeEnabled());
  press('Liberar compromiso');
  service.faults.next(`${AGENDA}/${id}`, { lostAnswer: true });
  answer('Liberar');
  // Late in the evening, the next hour belongs to tomorrow.
  await screen.findByText(/^Sin viajes para hoy$|^Sin próximos compromisos$/);
  // The service did carry out the release; only its response was lost. The screen must notice this
  // and also take the notification away.
  expect(service.world.reservations.get(id)).toMatchObject({ state: 'PENDING', driverId: null });
  await waitFor(() => expect(phone.shown()).toEqual([]));
});

/**
 * The space in the id is deliberate: "for 5" has to be requested as "for%205", so the test also
 * covers the escaping of ids in paths.
 */
const offer = (partySize: number) => ({
  id: `for ${partySize}`,
  mine: false,
  status: 'PENDING',
  scheduledAt: new Date(Date.now() + 3 * DAY_MS).toISOString(),
  partySize,
  city: 'Maturín',
  fare: { totalUsd: 2 },
});
const unit = (id: string, capacity: number) => ({ id, plate: `PLACA ${id}`, code: id, capacity });
/**
 * This answer stays in force for each later read. To change it within a test, call
 * `service.faults.clear()` first.
 */
const answerWith = (data: object) =>
  service.faults.always(AGENDA, { body: JSON.stringify({ ok: true, data }) });

test('an offer needs a unit that is large enough, and a refusal stays visible', async () => {
  answerWith({ items: [offer(5)], units: [unit('a', 4), unit('b', 12)] });
  await open();
  // With nothing accepted, the agenda opens at the offers.
  await screen.findByText('Unidad para reservas');
  screen.getByText('Maturín · trayecto compatible');
  // Unit a is chosen at first, and its 4 places are too few for a party of 5. Unit b has 12, so
  // choosing it enables the button.
  expect(button('Aceptar horario')).toBeDisabled();
  fireEvent.press(screen.getByRole('radio', { name: /PLACA b/ }));
  press('Aceptar horario');
  service.faults.next(`${AGENDA}/for%205/accept`, { status: 409, message: 'Ya fue tomada.' });
  answer('Aceptar');
  await screen.findByText('Ya fue tomada.');
  // Reading the agenda again keeps the message and the cards.
  await waitFor(() => expect(button('Aceptar horario')).toBeEnabled());
  screen.getByText('Ya fue tomada.');
  press('Actualizar agenda');
  await waitFor(() => expect(screen.queryByText('Ya fue tomada.')).not.toBeOnTheScreen());
});

test.each([
  ['no longer asks for an answer once a reservation is accepted', null, 0],
  ['still asks for answers once the first ride of a series is accepted', 'serie', 1],
])('the phone %s', async (_name, seriesId, left) => {
  // `left` is the number of notifications that should remain. A series keeps its notification,
  // because its other rides may still need an answer.
  const ride = { ...offer(1), id: 'elegida', seriesId };
  answerWith({ items: [ride], units: [unit('a', 4)] });
  await open({ tab: 'AVAILABLE' });
  await waitFor(() => expect(button('Aceptar horario')).toBeEnabled());
  notify(ride.id);
  service.faults.next(`${AGENDA}/elegida/accept`, { status: 200 });
  press('Aceptar horario');
  answer('Aceptar');
  // The agenda's answer still lists the ride as an offer, so this heading shows that accepting is
  // what moves the screen to the upcoming rides.
  await screen.findByText('Próximos viajes');
  await waitFor(() => expect(phone.shown()).toHaveLength(left));
});

test('the unit for reservations stays the same when the units come in another order', async () => {
  answerWith({ items: [], units: [unit('a', 4), unit('b', 12)] });
  await open({ tab: 'AVAILABLE' });
  await screen.findByRole('radio', { name: /PLACA a/, checked: true });
  service.faults.clear();
  answerWith({ items: [], units: [unit('b', 12), unit('a', 4)] });
  press('Actualizar agenda');
  // Wait until the new order is drawn. Otherwise the next check could pass on the old list.
  await waitFor(() => expect(screen.getAllByRole('radio')[0]).toHaveTextContent(/PLACA b/));
  expect(screen.getByRole('radio', { name: /PLACA a/ })).toBeChecked();
});

test('when the agenda can’t be read again, its cards stay and the figures become unknown', async () => {
  answerWith({ items: [offer(1)], units: [] });
  await open({ tab: 'AVAILABLE' });
  await screen.findByText('No tienes una unidad disponible para aceptar reservas.');
  expect(button('Aceptar horario')).toBeDisabled();
  service.faults.clear();
  // The request succeeds, but `items` isn't a list, so the answer can't be used as an agenda.
  answerWith({ items: 'none' });
  press('Actualizar agenda');
  await screen.findByText('No pudimos cargar tu agenda. Intenta nuevamente.');
  screen.getByText('Maturín · trayecto compatible');
  const tab = within(screen.getByRole('tab', { name: 'Reservas disponibles' }));
  expect(tab.getAllByText('—', { includeHiddenElements: true })).not.toHaveLength(0);
});

test('a user who may not drive sees why, and the agenda isn’t read', async () => {
  // The service is shared by the tests, so compare with the count before opening instead of with
  // zero.
  const before = service.faults.calls(AGENDA);
  await open({}, 'pasajera@example.com');
  await screen.findByText('Necesitas aprobación como conductor.');
  expect(service.faults.calls(AGENDA)).toBe(before);
});

test('an agenda that was left open overnight shows this morning’s ride at once', async () => {
  const tomorrow = { ...offer(1), mine: true, status: 'ACCEPTED' };
  tomorrow.scheduledAt = new Date(Date.now() + DAY_MS).toISOString();
  answerWith({ items: [tomorrow], units: [] });
  await open();
  await screen.findByText('Próximos viajes');
  act(() => appStateControls.set('background'));
  // Keep the real clock before replacing it; a mock that called `Date.now` would call itself.
  const now = Date.now.bind(Date);
  jest.spyOn(Date, 'now').mockImplementation(() => now() + DAY_MS);
  act(() => appStateControls.set('active'));
  // The service still gives the same answer. Only the clock moved by a day, which turns tomorrow's
  // ride into today's.
  await screen.findByText('Viajes de hoy');
  expect(button('Liberar compromiso')).toBeOnTheScreen();
});
