import { router } from 'expo-router';
import { act, fireEvent, screen, waitFor } from 'expo-router/testing-library';

import { answerTicket, openTicket, ticketsOf } from '@/backend/support/tickets';
import { motionControls } from '@/device/motion/index.simulated';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { SupportCenter } from './SupportCenter';
import { SupportConversation } from './SupportConversation';

const service = serviceInTests();
const TICKETS = '/client/support/tickets';
const CHAT = 'passenger/(tabs)/profile/support/[id]';

beforeEach(() => motionControls.setReduced(true));

const owner = () => ({
  accountId: service.world.accounts.find('pasajera@example.com')!.id,
  mode: 'PASSENGER' as const,
});
const tickets = () => ticketsOf(service.world, owner());
const begin = (subject: string) =>
  openTicket(service.world, {
    ...owner(),
    category: 'ROUTES',
    subject,
    message: 'El conductor no llegó.',
  });

const press = (name: string | RegExp) => fireEvent.press(screen.getByRole('button', { name }));
const type = (name: string, text: string) =>
  fireEvent.changeText(screen.getByLabelText(name), text);

const openCenter = (params = {}) =>
  openScreen('passenger/(tabs)/profile/support/index', SupportCenter, {
    as: 'pasajera@example.com',
    params,
    neighbours: [CHAT],
  });
const openChat = (id: string) =>
  openScreen(CHAT.replace('[id]', 'chat'), SupportConversation, {
    as: 'pasajera@example.com',
    params: { id },
  });

test('a refused case can be sent again, and is created only once even if the answer is lost', async () => {
  const { path } = await openCenter();
  await screen.findByText('Todo está al día');
  press('Nueva consulta');
  press('Viajes');
  type('Asunto', ' Bus ');
  type('Mensaje', 'No vino el bus');
  expect(screen.getByRole('button', { name: 'Enviar consulta' })).toBeDisabled();
  type('Asunto', 'Un bus');

  service.faults.next(TICKETS, { status: 422, message: 'Hoy no.' });
  press('Enviar consulta');
  await screen.findByText('Hoy no.');

  service.faults.next(TICKETS, { lostAnswer: true });
  press('Enviar consulta');
  await waitFor(() => expect(path()).toBe(`/passenger/profile/support/${tickets()[0]?.id}`));
  expect(tickets().filter(({ subject }) => subject === 'Un bus')).toEqual([
    expect.objectContaining({ category: 'ROUTES' }),
  ]);
});

test('a case about unconfirmed cash names the ride that the passenger has come from last', async () => {
  const { accountId } = owner();
  const [former, latest] = service.world.rides
    .all()
    .filter((each) => each.passengerId === accountId);
  await openCenter({ rideId: former!.id });
  await screen.findByText('Todo está al día');
  press('Nueva consulta');
  type('Mensaje', 'Pagué el primer viaje.');
  act(() => router.setParams({ rideId: latest!.id }));
  expect(screen.getByLabelText('Mensaje')).toHaveDisplayValue('');
  type('Mensaje', 'Pagué el segundo viaje.');
  press('Enviar consulta');
  await waitFor(() => expect(tickets()[0]?.rideId).toBe(latest!.id));
});

test('while a case is being created, a tap beside its sheet doesn’t close it, but the cross does', async () => {
  const { path } = await openCenter();
  await screen.findByText('Todo está al día');
  press('Nueva consulta');
  type('Asunto', 'Un bus');
  type('Mensaje', 'No vino el bus');
  service.faults.next(TICKETS, { delayMs: 1500 });
  press('Enviar consulta');
  await screen.findByText('Creando consulta…');
  fireEvent.press(screen.getByTestId('sheet-veil', { includeHiddenElements: true }));
  screen.getByText('Creando consulta…');
  press('Cerrar');
  await waitFor(() => expect(screen.queryByText('Creando consulta…')).not.toBeOnTheScreen());
  const created = () => expect(path()).toBe(`/passenger/profile/support/${tickets()[0]?.id}`);
  await waitFor(created, { timeout: 4000 });
});

test('open and resolved cases are listed separately', async () => {
  answerTicket(service.world, begin('Bus perdido'), 'Lo revisamos.');
  answerTicket(service.world, begin('Cobro doble'), 'Quedó resuelto.', 'RESOLVED');
  await openCenter();
  await screen.findByText('Lo revisamos.');
  expect(screen.queryByText('Cobro doble')).toBeNull();
  fireEvent.press(screen.getByRole('tab', { name: /^Resueltos/ }));
  screen.getByText('Cobro doble');
});

test('a message reopens a closed case, and text that is typed meanwhile stays', async () => {
  const ticket = begin('Bus perdido');
  answerTicket(service.world, ticket, 'Quedó resuelto.', 'RESOLVED');
  await openChat(ticket.id);
  await screen.findByText('Conversación cerrada');
  press('El conductor no llegó');
  type('Escribe para reabrir el chat', '  Sigue sin llegar ');
  service.faults.next(`${TICKETS}/${ticket.id}/messages`, { delayMs: 300 });
  press('Enviar mensaje');
  type('Escribe para reabrir el chat', '  Sigue sin llegar  Y hace frío');

  await screen.findByText('Sigue sin llegar');
  await screen.findByText('En línea · responde por este chat');
  expect(screen.getByLabelText('Escribe un mensaje').props.value).toBe('Y hace frío');
});

test('the same message can be sent twice, but counts once if only its answer was lost', async () => {
  const ticket = begin('Bus perdido');
  await openChat(ticket.id);
  const isSaid = async (times: number) => {
    // Compare only the numbers. A failed `toHaveLength` prints the whole screen, which takes seconds.
    await waitFor(() => expect(screen.getAllByText('Sí').length).toBe(times));
    await waitFor(() =>
      expect(screen.getByLabelText('Escribe un mensaje')).toHaveProp('value', ''),
    );
  };
  const say = async () => {
    await screen.findByLabelText('Escribe un mensaje');
    type('Escribe un mensaje', 'Sí');
    // The button stays disabled until the conversation is loaded again.
    await waitFor(() =>
      expect(screen.getByRole('button', { name: 'Enviar mensaje' })).toBeEnabled(),
    );
    press('Enviar mensaje');
  };
  await say();
  await isSaid(1);
  // Both attempts lose their answer, and the passenger presses again.
  const messages = `${TICKETS}/${ticket.id}/messages`;
  service.faults.next(messages, { lostAnswer: true });
  service.faults.next(messages, { lostAnswer: true });
  await say();
  await screen.findByText(/^No pudimos conectar/);
  press('Enviar mensaje');
  await isSaid(2);
});

test('an unknown case is reported, even while it is being loaded again', async () => {
  await openChat('caso');
  await screen.findByText('No encontramos ese caso.');
  service.faults.next(`${TICKETS}/caso`, { delayMs: 300 });
  press('Reintentar');
  await waitFor(() => expect(service.faults.calls(`${TICKETS}/caso`)).toBe(2));
  screen.getByText('No encontramos ese caso.');
});
