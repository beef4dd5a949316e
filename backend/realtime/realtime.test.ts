import { once } from 'node:events';
import { connect } from 'node:net';
import { io } from 'socket.io-client';
import type { Socket } from 'socket.io-client';

import {
  arriveAtPickup,
  boardPassenger,
  completeRide,
  createRide,
  matchRide,
} from '../rides/rides';
import { sampleRide } from '../seeds/sampleRide';
import { startService } from '../service';
import type { Service } from '../service';
import { signIn, stranger } from '../testing/people';
import { recordFix, startUnit } from '../units/units';
import { paced } from './pacedSocket';

let service: Service;
const sockets: Socket[] = [];
beforeEach(async () => {
  service = await startService({ port: 0 });
});
afterEach(async () => {
  for (const socket of sockets.splice(0)) socket.close();
  await service.stop();
});

// Payloads differ, and each test knows the one that it waits for.
// oxlint-disable-next-line typescript/no-explicit-any
type Told = any;
type Heard = [event: string, payload: unknown];

/** Opens a socket as the app does, and collects the events that it gets. */
async function listen(auth: object, transport = 'websocket') {
  const socket = io(service.url, { auth, transports: [transport], forceNew: true });
  sockets.push(socket);
  const heard: Heard[] = [];
  socket.onAny((event, payload) => heard.push([event, payload]));
  await new Promise<void>((resolve, reject) => {
    socket.on('connect', resolve);
    socket.on('connect_error', reject);
  });
  const hears = async (...events: string[]) => {
    while (heard.length < events.length) await new Promise((resolve) => setTimeout(resolve, 5));
    expect(heard.map(([event]) => event)).toEqual(events);
    return heard.splice(0);
  };
  /** Waits for the next event with a matching payload. Other events may come first. */
  const hear = (event: string, isMeant: (payload: Told) => boolean = () => true) =>
    new Promise<Told>((resolve) => {
      socket.on(event, (payload) => isMeant(payload) && resolve(payload));
    });
  return { socket, hears, hear };
}

function workingUnit() {
  const unit = service.world.units.get('unidad-mixta');
  if (!unit) throw new Error('The seeds lost a unit');
  const { origin, routeId } = sampleRide();
  startUnit(service.world, unit, routeId, { lat: origin.lat - 0.03, lng: origin.lng });
  return unit;
}

test('passenger and driver are told when a ride is accepted and when its vehicle comes near', async () => {
  const [passenger, driver] = await Promise.all(
    ['pasajera', 'mixta'].map(async (who) => listen({ token: (await signIn(service, who)).token })),
  );
  const { world } = service;
  const unit = workingUnit();
  const ride = createRide(world, 'cuenta-pasajera', sampleRide());
  const { id } = ride;
  expect(await passenger?.hears('kelto:ride:updated')).toEqual([[expect.any(String), { id }]]);
  matchRide(world, ride, unit);
  expect(await passenger?.hears('kelto:ride:matched')).toEqual([[expect.any(String), { id }]]);
  await driver?.hears('kelto:passenger:assigned');

  // The vehicle's old position may be sent once more before the new one.
  const moved = passenger?.hear('kelto:driver:location', ({ unit: { heading } }) => heading === 12);
  const near = Promise.all([
    passenger?.hear('kelto:ride:updated'),
    driver?.hear('kelto:journey:updated'),
  ]);
  await service.clock.advance(8000);
  recordFix(world, unit, { ...ride.meetingPoint, heading: 12 });
  expect(await moved).toMatchObject({
    requestId: id,
    unit: { id: unit.id, lat: ride.meetingPoint.lat, lastSeenAt: expect.any(String) },
  });
  await near;
});

test('there is a pause between two events, so that the app notices both', async () => {
  const sentAt: number[] = [];
  const { send } = paced({ emit: () => sentAt.push(performance.now()) });
  send('one', {});
  send('two', {});
  while (sentAt.length < 2) await new Promise((resolve) => setTimeout(resolve, 5));
  expect(sentAt[1]! - sentAt[0]!).toBeGreaterThan(110);
});

test('a waiting position is replaced by a newer one, and other events still follow', async () => {
  const heard: unknown[] = [];
  const { send } = paced({ emit: (...news) => heard.push(news) });
  for (let lat = 0; lat < 100; lat += 1) {
    send('kelto:driver:location', { requestId: 'viaje-1', unit: { lat } });
  }
  send('kelto:ride:updated', { id: 'viaje-1' });
  while (heard.length < 3) await new Promise((resolve) => setTimeout(resolve, 5));
  expect(heard.slice(1)).toEqual([
    ['kelto:driver:location', { requestId: 'viaje-1', unit: { lat: 99 } }],
    ['kelto:ride:updated', { id: 'viaje-1' }],
  ]);
});

test('a socket without a token can connect, but gets no account’s events', async () => {
  const { socket, hears } = await listen({});
  socket.emit('kelto:resync');
  await hears('kelto:auth:error');

  const { token } = await signIn(service, 'pasajera');
  socket.emit('kelto:authenticate', { token: 'nonsense' });
  await hears('kelto:auth:error');
  socket.emit('kelto:authenticate', { token });
  socket.emit('kelto:resync');
  await hears('kelto:session:ready');
});

test('an invalid token can’t connect, and an expired one has to be renewed', async () => {
  await expect(listen({ token: 'nonsense' })).rejects.toThrow('unauthorized');

  const { token, refreshToken } = await signIn(service, 'pasajera');
  const { socket, hears } = await listen({ token });
  await service.clock.advance(15 * 60_000);
  await hears('kelto:auth:error');
  createRide(service.world, 'cuenta-pasajera', sampleRide()); // the expired session must not get this

  const { data } = await stranger(service)('POST', '/auth/refresh', { refreshToken });
  socket.emit('kelto:authenticate', { token: data.token });
  socket.emit('kelto:resync');
  await hears('kelto:session:ready');
});

test('a session that was ended on another device gets no more events', async () => {
  const { call, token } = await signIn(service, 'pasajera');
  const { hears } = await listen({ token });
  await call('POST', '/client/security/revoke-sessions');
  createRide(service.world, 'cuenta-pasajera', sampleRide());
  await hears('kelto:auth:error');
  await expect(listen({ token })).rejects.toThrow('unauthorized');
});

test('an app that was offline is told first of a ride that has just ended', async () => {
  const { world } = service;
  const ride = createRide(world, 'cuenta-pasajera', sampleRide());
  matchRide(world, ride, workingUnit());
  arriveAtPickup(world, ride);
  boardPassenger(world, ride);
  completeRide(world, ride);

  const { socket, hears } = await listen({ token: (await signIn(service, 'pasajera')).token });
  socket.emit('kelto:resync');
  await hears('kelto:ride:updated', 'kelto:session:ready');
  await service.clock.advance(6 * 60_000);
  socket.emit('kelto:resync');
  await hears('kelto:session:ready');
});

test('an invalid message ends neither the connection nor the service', async () => {
  await expect(listen({ token: { toString: null } })).rejects.toThrow('unauthorized');
  const { token } = await signIn(service, 'pasajera');
  const { socket, hears } = await listen({ token });
  socket.emit('kelto:authenticate', { token: { toString: null } });
  socket.emit('kelto:authenticate', null);
  socket.emit('kelto:resync');
  await hears('kelto:auth:error', 'kelto:auth:error', 'kelto:session:ready');
});

test('a socket that sends too many messages is closed', async () => {
  const { socket } = await listen({});
  const ended = new Promise((resolve) => void socket.on('disconnect', resolve));
  for (let time = 0; time < 200; time += 1) socket.emit('tracking:subscribe-all');
  await ended;
});

test('a connection that asks for its channel hundreds of times in one call is closed', async () => {
  const address = `${service.url}/socket.io/?EIO=4&transport=polling`;
  const opened = await (await fetch(address)).text();
  const { sid } = JSON.parse(opened.slice(1));
  const body = Array(300).fill('40').join('\x1e');
  await fetch(`${address}&sid=${sid}`, { method: 'POST', body });
  expect((await fetch(`${address}&sid=${sid}`)).status).toBe(400);
});

test('a connection that sends much more than a token is closed', async () => {
  const auth = { more: Array(1000).fill('a') };
  const socket = io(service.url, { auth, transports: ['websocket'], reconnection: false });
  sockets.push(socket);
  await new Promise((resolve) => void socket.io.on('close', resolve));
});

test.each([
  ['is closed if it never fetches what it gets', false, 400],
  ['stays open if it does', true, 200],
])('a connection that goes on sending %s', async (_, fetches, status) => {
  const address = `${service.url}/socket.io/?EIO=4&transport=polling`;
  const { sid } = JSON.parse((await (await fetch(address)).text()).slice(1));
  const path = `${address}&sid=${sid}`;
  const send = (body: string) => fetch(path, { method: 'POST', body });
  await send('40');
  const later = performance.now() + 61_000;
  const time = jest.spyOn(performance, 'now').mockReturnValue(later);
  if (fetches) await fetch(path);
  await send('3');
  expect((await send('3')).status).toBe(status);
  time.mockRestore();
});

test.each(['polling', 'websocket'])(
  'an app that is opened again and again keeps its %s connection',
  async (transport) => {
    const { token } = await signIn(service, 'pasajera');
    const { socket, hear } = await listen({ token }, transport);
    const lost = jest.fn();
    socket.on('disconnect', lost);
    for (let time = 0; time < 10; time += 1) {
      socket.emit('kelto:authenticate', { token });
      socket.emit('kelto:resync');
      await hear('kelto:session:ready');
    }
    expect(lost).not.toHaveBeenCalled();
  },
);

test('the service can stop even if a frozen page never closes its connection', async () => {
  const frozen = connect(Number(new URL(service.url).port));
  frozen.write(
    'GET /socket.io/?EIO=4&transport=websocket HTTP/1.1\r\nHost: localhost\r\n' +
      'Connection: Upgrade\r\nUpgrade: websocket\r\nSec-WebSocket-Version: 13\r\n' +
      'Sec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==\r\n\r\n',
  );
  const [answer] = await once(frozen, 'data');
  expect(`${answer}`).toContain('101 Switching Protocols');
  await service.stop();
  frozen.destroy();
});
