import type { Notification } from '@/domain/messages';

import type { Ride } from '../rides/ride';
import { boardPassenger, completeRide, createRide, matchRide, receiveCash } from '../rides/rides';
import { sampleRide } from '../seeds/sampleRide';
import { startService } from '../service';
import type { Service } from '../service';
import { memoryStore } from '../testing/memoryStore';
import { signIn } from '../testing/people';
import { answerTicket, openTicket, writeMessage } from './tickets';

let service: Service;
beforeAll(async () => {
  service = await startService({ port: 0, sim: true, simVehicles: 0 });
});
afterAll(() => service.stop());

test('the staff solve a ticket, a repeated text counts once, and a new message opens the ticket again', async () => {
  const { clock } = service;
  const { call } = await signIn(service, 'mixta');
  const message = 'Mi recarga no aparece en el saldo.';
  const body = { category: 'RECHARGES', subject: 'Recarga', message, key: 'caso' };
  const { data: opened } = await call('POST', '/client/support/tickets', body);
  // The answer was lost.
  const again = await call('POST', '/client/support/tickets', body);
  expect(again.data.id).toBe(opened.id);
  const path = `/client/support/tickets/${opened.id}`;
  const read = async () => (await call('GET', path)).data;
  const write = (text: string, key: string) =>
    call('POST', `${path}/messages`, { message: text, key });

  await write('Pagué a las diez.', 'a');
  await clock.advance(7000);
  expect(await read()).toMatchObject({ status: 'IN_PROGRESS', messages: { length: 3 } });
  // The answer was lost.
  await write('Pagué a las diez.', 'a');
  expect(await read()).toMatchObject({ messages: { length: 3 } });
  await clock.advance(61_000);
  expect(await read()).toMatchObject({ status: 'RESOLVED', messages: { length: 4 } });

  await write('Sigue sin aparecer.', 'b');
  expect((await read()).status).toBe('OPEN');
  await clock.advance(70_000);
  expect((await read()).status).toBe('RESOLVED');
});

test.each<[string, boolean, (ride: Ride) => void]>([
  ['is still aboard', false, () => undefined],
  ['has to pay for the trip', false, (ride) => completeRide(service.world, ride)],
  [
    'has got off and paid',
    true,
    (ride) => {
      receiveCash(service.world, ride);
      completeRide(service.world, ride);
    },
  ],
])('the staff solve the ticket of a passenger who %s: %s', async (_, isSolved, goOn) => {
  const { world, clock } = service;
  const { call } = await signIn(service, 'pasajera');
  const ride = createRide(world, 'cuenta-pasajera', sampleRide({ paymentMethod: 'CASH' }));
  matchRide(world, ride, world.units.get('unidad-mixta')!);
  boardPassenger(world, ride);
  const message = 'El conductor va muy rápido.';
  const body = { category: 'ROUTES', subject: 'Viaje', message, rideId: ride.id };
  const { data: opened } = await call('POST', '/client/support/tickets', body);
  goOn(ride);
  await clock.advance(120_000);
  const status = () => world.tickets.get(opened.id)?.status;
  expect(status()).toBe(isSolved ? 'RESOLVED' : 'IN_PROGRESS');

  if (ride.status === 'PICKED_UP') completeRide(world, ride);
  if (ride.paymentStatus !== 'PAID') receiveCash(world, ride);
  await clock.advance(60_000);
  expect(status()).toBe('RESOLVED');
});

test('a passenger is notified of an answer, unless they read it at once in the open conversation', async () => {
  const { clock, world } = service;
  const { call } = await signIn(service, 'pasajera');
  const body = { category: 'OTHER', subject: 'Duda', message: '¿A qué hora empiezan?' };
  const { data: opened } = await call('POST', '/client/support/tickets', body);
  const path = `/client/support/tickets/${opened.id}`;
  const ticket = world.tickets.get(opened.id)!;
  const answerAfterLook = async (isReadAgain: boolean) => {
    await call('GET', path);
    await clock.advance(1000);
    answerTicket(world, ticket, 'A las cinco.');
    await clock.advance(4000);
    if (isReadAgain) await call('GET', path);
    await clock.advance(8000);
    const { data } = await call('GET', '/client/notifications');
    return data.filter(({ actionPath }: Notification) => actionPath?.endsWith(opened.id)).length;
  };
  expect(await answerAfterLook(true)).toBe(0);
  expect(await answerAfterLook(false)).toBe(1);
});

test('a passenger is notified of an unread answer even if the service restarts in the meantime', async () => {
  const options = { port: 0, seedPassword: 'clave', store: memoryStore().store };
  const first = await startService(options);
  const person = await signIn(first, 'pasajera');
  const body = { category: 'OTHER', subject: 'Duda', message: '¿A qué hora empiezan?' };
  const { data: opened } = await person.call('POST', '/client/support/tickets', body);
  await person.call('GET', `/client/support/tickets/${opened.id}`);
  answerTicket(first.world, first.world.tickets.get(opened.id)!, 'A las cinco.');
  await first.stop();

  const second = await startService(options);
  await second.clock.advance(8000);
  const { data } = await (await signIn(second, 'pasajera')).call('GET', '/client/notifications');
  expect(data[0]).toMatchObject({ type: 'SUPPORT_REPLY', message: 'A las cinco.' });
  await second.stop();
});

test('somebody who has written thousands of times gets the newest tickets and messages', async () => {
  const { world } = service;
  const { call } = await signIn(service, 'sinfoto');
  const open = (subject: string) =>
    openTicket(world, {
      accountId: 'cuenta-sinfoto',
      mode: 'PASSENGER',
      category: 'OTHER',
      subject,
      message: 'Hola',
    });
  for (let count = 0; count < 250; count += 1) open('Antes');
  await service.clock.advance(1000);
  const { id } = open('Nuevo');
  for (let count = 1; count <= 600; count += 1)
    writeMessage(world, world.tickets.get(id)!, `${count}`);
  const { items } = (await call('GET', '/client/support/tickets')).data;
  expect([items.length, items[0].subject]).toEqual([200, 'Nuevo']);
  const { messages } = (await call('GET', `/client/support/tickets/${id}`)).data;
  expect([messages.length, messages.at(-1).body]).toEqual([500, '600']);
});
