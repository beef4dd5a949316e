/*
 * Drives the real support screen against a simulated service, whose data is read through
 * `service.world` and whose failures are set through `service.faults`. The screen tests cover lost
 * answers, unsent text for each case, and errors while polling. A last table checks `firstTicket`
 * and `activeText` directly, without a screen.
 */
import { fireEvent, screen, waitFor } from 'expo-router/testing-library';

import { openTicket } from '@/backend/support/tickets';
import { motionControls } from '@/device/motion/index.simulated';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { SupportScreen } from './SupportScreen';
import { activeText, firstTicket } from './supportTexts';

const service = serviceInTests();
beforeEach(() => motionControls.setReduced(true));

const DRIVER = 'conductor@example.com';
const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));
const type = (name: string, text: string) =>
  fireEvent.changeText(screen.getByLabelText(name), text);
/**
 * This is a function because the cases must be looked up anew after each step. It leaves out cases
 * of the same account in other modes.
 */
const tickets = () => {
  const { id } = service.world.accounts.find(DRIVER)!;
  return service.world.ticketsOfAccount(id).filter(({ mode }) => mode === 'DRIVER');
};

test('a case is opened only once, and its next message arrives, although the responses are lost', async () => {
  const before = tickets().length;
  await openScreen('support', SupportScreen, { as: DRIVER });
  await screen.findByText('Chat con soporte');
  press('Nueva conversación');
  // Eleven characters, but nine after trimming: one short of what `canOpen` asks for.
  type('Cuéntanos qué ocurre…', ' 123456789 ');
  expect(screen.getByRole('button', { name: 'Abrir chat' })).toBeDisabled();

  type('Cuéntanos qué ocurre…', 'Mi unidad no aparece.');
  service.faults.next('/driver/support/tickets', { status: 400, message: 'Ahora no.' });
  press('Abrir chat');
  // The error is shown both in the sheet and behind it.
  await waitFor(() => expect(screen.getAllByText('Ahora no.').length).toBeGreaterThan(1));
  // The service opens the case but its answer gets lost, so the request has to be repeated.
  // Together with the refused attempt before it, `before + 1` proves that just one case came out
  // of all of them.
  service.faults.next('/driver/support/tickets', { lostAnswer: true });
  press('Abrir chat');
  await screen.findByText('Mi unidad no aparece.');
  expect(tickets()).toHaveLength(before + 1);
  // No topic was pressed, so the subject comes from the first one in TOPICS.
  expect(tickets().find(({ subject }) => subject === 'Operación · Conductor Kelto')).toBeTruthy();

  await waitFor(() => expect(screen.queryByText('Abrir chat')).not.toBeOnTheScreen());
  // The delay leaves time to type on while the message is under way. The field then starts with
  // the sent text, so 'Sigue igual. Y otra cosa' loses 'Sigue igual.' and the space after it.
  service.faults.next(/messages$/, { delayMs: 300, lostAnswer: true });
  type('Escribe un mensaje…', 'Sigue igual.');
  press('Enviar mensaje');
  type('Escribe un mensaje…', 'Sigue igual. Y otra cosa');
  await screen.findByText('Sigue igual.');
  await waitFor(() =>
    expect(screen.getByLabelText('Escribe un mensaje…').props.value).toBe('Y otra cosa'),
  );
});

test('a text that isn’t sent stays in its own case', async () => {
  const { id: accountId } = service.world.accounts.find(DRIVER)!;
  for (const subject of ['Caso A', 'Caso B']) {
    const wanted = { accountId, mode: 'DRIVER', category: 'OTHER', subject } as const;
    openTicket(service.world, { ...wanted, message: `Mensaje del ${subject}` });
  }
  await openScreen('support', SupportScreen, { as: DRIVER });
  const written = () => screen.getByLabelText('Escribe un mensaje…').props.value;
  fireEvent.press(await screen.findByText('Caso A'));
  type('Escribe un mensaje…', 'Solo para A');
  fireEvent.press(screen.getByText('Caso B'));
  // The text is stored under the id of its case, and B has no entry yet.
  expect(written()).toBe('');
  fireEvent.press(screen.getByText('Caso A'));
  expect(written()).toBe('Solo para A');
});

test('a case that can’t be read shows why until it can be read', async () => {
  const { id: accountId } = service.world.accounts.find(DRIVER)!;
  const wanted = { accountId, mode: 'DRIVER', category: 'OTHER', subject: 'Mi caso' } as const;
  const ticket = openTicket(service.world, { ...wanted, message: 'Primer mensaje' });
  const path = `/driver/support/tickets/${ticket.id}`;
  // The delay keeps each repeated read pending for a moment, in which the error could wrongly
  // disappear.
  service.faults.always(path, { status: 500, message: 'Ahora no.', delayMs: 100 });
  await openScreen('support', SupportScreen, { as: DRIVER });
  await screen.findByText('Ahora no.');
  // A higher count proves that another read has begun. Reads come 2.5 seconds apart, hence the
  // timeout of 5 seconds.
  const before = service.faults.calls(path);
  // The error stays while the conversation is read again.
  await waitFor(() => expect(service.faults.calls(path)).toBeGreaterThan(before), {
    timeout: 5000,
  });
  // `getByText` throws when the text is missing, so this line is a check by itself.
  screen.getByText('Ahora no.');
  service.faults.clear();
  await screen.findByText('Primer mensaje', {}, { timeout: 5000 });
  expect(screen.queryByText('Ahora no.')).toBeNull();
});

test.each([
  [['RESOLVED', 'CLOSED'], 0, 'Estamos para ayudarte'],
  [['CLOSED', 'OPEN'], 1, '1 conversación activa'],
  [['RESOLVED', 'WAITING_CLIENT', 'OPEN'], 1, '2 conversaciónes activas'],
  [[], -1, 'Estamos para ayudarte'],
])('with the cases %j, the one at index %i opens first', (statuses, index, text) => {
  const cases = statuses.map((status) => ({ status })) as Parameters<typeof firstTicket>[0];
  // `toBe` compares identity, so a different case with the same status would fail. For the empty
  // list, index -1 gives `undefined`, just as `firstTicket` does.
  expect(firstTicket(cases)).toBe(cases[index]);
  expect(activeText(cases)).toBe(text);
});
