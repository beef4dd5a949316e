import { createDecipheriv, createECDH, hkdfSync, randomBytes } from 'node:crypto';
import { Server } from 'socket.io';
import { io } from 'socket.io-client';
import type { Socket } from 'socket.io-client';

import { promiseTag, reservationTag } from '@/domain/messages';
import { DAY_MS } from '@/domain/venezuelaTime';

import { Clock } from '../clock';
import { orderDebt } from '../orders/debtOrders';
import { payOrder, refuseReport, reviewOrder } from '../orders/orders';
import { activateReservation } from '../reservations/activation';
import { book } from '../reservations/booking';
import { acceptReservation } from '../reservations/commitment';
import { createRide } from '../rides/rides';
import { sampleRide } from '../seeds/sampleRide';
import { startService } from '../service';
import type { Service } from '../service';
import { Journal } from '../store/journal';
import type { Ticket } from '../support/ticket';
import { signIn } from '../testing/people';
import type { Person } from '../testing/people';
import { Browsers, DESK_BROWSERS } from './browsers';
import { Phones } from './phones';
import { newWebPushKeys } from './webPushKeys';

const PHONE = 'RelayToken[pasajera-0001]';
const TO_DRIVER = /^kelto-conductor\.cuenta-conductor\../;

test('a phone whose session has ended is forgotten when the account registers another one', () => {
  const sessions = { isAlive: (id: string) => id !== 'ended' };
  const phones = new Phones({ io: new Server(), sessions, journal: Journal.forNothing() });
  for (const sessionId of ['ended', 'first', 'second']) {
    phones.register({ token: PHONE + sessionId, mode: 'passenger', accountId: 'ana', sessionId });
  }
  const left = phones.phones.all().map(({ sessionId }) => sessionId);
  expect(left).toEqual(['first', 'second']);
});

describe('messages to phones', () => {
  let service: Service;
  let phone: Socket;
  let person: Person;
  const arrived: {
    title: string;
    channelId: string;
    tag?: string;
    data: Record<string, string>;
  }[] = [];

  beforeAll(async () => {
    service = await startService({ port: 0 });
    phone = io(`${service.url}/phones`, { auth: { token: PHONE }, transports: ['websocket'] });
    phone.on('notification', (push) => arrived.push(push));
    await new Promise<void>((resolve) => void phone.on('connect', resolve));
  });
  beforeEach(async () => {
    service.reset();
    arrived.length = 0;
    person = await signIn(service, 'pasajera');
    await person.call('POST', '/client/push-token', { token: PHONE, platform: 'android' });
  });
  afterAll(async () => {
    phone.close();
    await service.stop();
  });

  const tell = (title: string, email = 'pasajera@example.com') => {
    const account = service.world.accounts.find(email);
    if (!account) throw new Error(`No account ${email}`);
    service.world.raise({ type: 'service-notice', account, kind: 'INFO', title, message: 'Hola' });
  };
  /** The pushes so far. It sends another one and waits for that, so that none is missed. */
  const arrivals = async () => {
    const last = `fin-${arrived.length}`;
    const { call } = await signIn(service, 'mixta');
    await call('POST', '/client/push-token', { token: PHONE, platform: 'android' });
    tell(last, 'mixta@example.com');
    while (arrived.at(-1)?.title !== last) await new Promise((resolve) => setTimeout(resolve, 5));
    return arrived.slice(0, -1);
  };

  test('a message appears in the notification centre, and its push leads back to it', async () => {
    tell('Cierre de vía');
    const [push] = await arrivals();
    const { data: rows } = await person.call('GET', '/client/notifications');
    expect(rows).toMatchObject([{ title: 'Cierre de vía', body: 'Hola', readAt: null }]);
    expect(push).toMatchObject({ title: 'Cierre de vía', channelId: 'kelto-alertas' });
    expect(push?.data).toEqual({ ...rows[0].data, targetMode: 'PASSENGER' });

    const path = `/client/notifications/${push?.data.notificationId}`;
    await person.call('PATCH', `${path}/read`);
    await person.call('DELETE', '/client/notifications/read');
    expect((await person.call('GET', '/client/notifications')).data).toEqual([]);
    expect((await person.call('DELETE', path)).status).toBe(200);
  });

  test.each([
    ['alerts off', 0],
    ['quiet', 1],
    ['signed out', 0],
    ['token deleted', 0],
    ['token replaced', 0],
    ['phone taken over by another account', 0],
    ['phone taken over by another account in the other mode', 0],
  ])('%s: %d pushes, and the notification centre keeps the message', async (change, expected) => {
    const preferences = {
      nearby: true,
      alerts: change !== 'alerts off',
      quiet: change === 'quiet',
    };
    await person.call('PUT', '/client/preferences', preferences);
    const { refreshToken } = person;
    if (change === 'signed out') await person.call('POST', '/auth/logout', { refreshToken });
    if (change === 'token deleted') {
      await person.call('DELETE', '/client/push-token', { token: PHONE });
    }
    if (change === 'token replaced') {
      await person.call('POST', '/client/push-token', { token: `${PHONE}-nuevo` });
    }
    if (change.startsWith('phone taken')) {
      const other = await signIn(service, 'sinfoto');
      const mode = change.endsWith('mode') ? 'driver' : 'client';
      await other.call('POST', `/${mode}/push-token`, { token: PHONE });
    }
    tell('Aviso');
    const pushes = await arrivals();
    expect(pushes).toHaveLength(expected);
    if (expected) expect(pushes[0]?.channelId).toBe('kelto-silencioso');
    const { call } = await signIn(service, 'pasajera');
    expect((await call('GET', '/client/notifications')).data).toHaveLength(1);
  });

  test('in quiet mode, browsers are told to make no sound', async () => {
    const endpoint = `${DESK_BROWSERS}1`;
    const page = io(`${service.url}/phones`, { auth: { token: endpoint } });
    await new Promise<void>((resolve) => void page.on('connect', resolve));
    const keys = { p256dh: 'A'.repeat(87), auth: 'A'.repeat(22) };
    await person.call('POST', '/web-push/subscription', { endpoint, keys });
    for (const quiet of [true, false]) {
      await person.call('PUT', '/client/preferences', { nearby: true, alerts: true, quiet });
      const arrival = new Promise((resolve) => void page.once('notification', resolve));
      tell('Aviso');
      expect(await arrival).toMatchObject({ title: 'Aviso', silent: quiet });
    }
    page.close();
  });

  test.each([
    ['passenger', ['client'], 'kelto-alertas'],
    ['driver', ['driver'], 'kelto-conductores'],
    ['passenger and driver', ['client', 'driver'], 'kelto-alertas'],
    ['driver and passenger without alerts', ['client', 'driver'], 'kelto-conductores'],
  ])(
    'the phone of a %s is told once of a new password, even though its session has ended',
    async (who, modes, channelId) => {
      await person.call('DELETE', '/client/push-token', { token: PHONE });
      const owner = await signIn(service, 'conductor');
      const preferences = { nearby: true, alerts: !who.endsWith('without alerts'), quiet: false };
      await owner.call('PUT', '/client/preferences', preferences);
      for (const mode of modes) {
        await owner.call('POST', `/${mode}/push-token`, { token: PHONE, platform: 'android' });
      }
      const thief = await signIn(service, 'conductor');
      const change = { currentPassword: service.seeds.password, newPassword: 'otra-clave' };
      expect((await thief.call('PUT', '/client/security/password', change)).status).toBe(200);
      expect(await arrivals()).toMatchObject([{ title: 'Tu contraseña cambió', channelId }]);
      expect((await owner.call('GET', '/client/notifications')).status).toBe(401);
    },
  );

  test.each([
    ['drives', ['driver'], 'kelto-conductores'],
    ['drives and travels', ['client', 'driver'], 'kelto-conductores'],
    ['only travels', ['client'], 'kelto-alertas'],
  ])(
    'a phone on which the owner %s is told once of each new payout account',
    async (_does, modes, channelId) => {
      await person.call('DELETE', '/client/push-token', { token: PHONE });
      const owner = await signIn(service, 'conductor');
      for (const mode of modes) {
        await owner.call('POST', `/${mode}/push-token`, { token: PHONE, platform: 'android' });
      }
      const { payout } = (await owner.call('GET', '/driver/finance')).data;
      const { complete: _, ...own } = payout;
      const thief = await signIn(service, 'conductor');
      // Saved unchanged, then changed, then saved again because the answer was lost.
      for (const phone of [own.phone, '0414-0000000', '0414-0000000']) {
        const saved = await thief.call('PUT', '/driver/payout', { ...own, phone });
        expect(saved.status).toBe(200);
      }
      const title = 'Tu cuenta de pago cambió';
      const tag = channelId === 'kelto-conductores' && { tag: expect.stringMatching(TO_DRIVER) };
      expect(await arrivals()).toEqual([
        {
          title,
          body: 'Si no fuiste tú, corrígela en Ganancias. Cambia también tu contraseña.',
          channelId,
          data: { type: 'SECURITY', targetMode: 'DRIVER', ...tag },
          ...tag,
        },
      ]);
      expect((await owner.call('GET', '/client/notifications')).data).toMatchObject([{ title }]);
    },
  );

  test('only messages that no screen shows the driver have a tag by which the app keeps them', async () => {
    const { world } = service;
    const driver = await signIn(service, 'conductor');
    await driver.call('POST', '/driver/push-token', { token: PHONE, platform: 'android' });
    const unit = world.units.get('unidad-conductor-1')!;
    const ride = createRide(world, 'cuenta-pasajera', sampleRide());
    world.raise({ type: 'credit-used-up', unit });
    for (const status of ['PICKED_UP', 'COMPLETED'] as const) {
      const own = { ...ride, unitId: unit.id, status, paymentStatus: 'DUE' } as const;
      world.raise({ type: 'passenger-asks', ride: own, message: '' });
    }
    const message = { id: 'm', senderRole: 'ADMIN', body: 'Hola', at: 0 } as const;
    const ticket = { accountId: 'cuenta-conductor', mode: 'DRIVER' } as Ticket;
    for (const _ of [1, 2]) world.raise({ type: 'ticket-answered', ticket, message });
    const [debt, asks, ...answers] = (await arrivals()).map(({ tag }) => tag);
    expect([debt, asks]).toEqual([undefined, undefined]);
    // The first one is about a closed ride whose cash the driver hasn't confirmed.
    expect(answers).toEqual(Array(3).fill(expect.stringMatching(TO_DRIVER)));
    expect(new Set(answers).size).toBe(3);
  });

  test('of the messages about a reservation, a phone shows only the newest, and browsers get it until the ride', async () => {
    const toBrowsers = jest.spyOn(Browsers.prototype, 'push');
    const passenger = service.world.accounts.get('cuenta-pasajera')!;
    const wish = { preference: 'ANY', frequency: 'ONCE', fallbackAllowed: true } as const;
    const scheduledAt = service.clock.now() + DAY_MS;
    const [reservation] = book(
      service.world,
      passenger,
      { id: 'cotizacion', wishes: sampleRide() },
      { ...wish, scheduledAt, occurrenceCount: 1 },
    );
    const news = { type: 'reservation-news', reservation: reservation!, message: '' } as const;
    for (const _ of 'twice') service.world.raise(news);
    const tag = reservationTag('cuenta-pasajera', reservation!.id);
    for (const push of await arrivals()) expect(push).toMatchObject({ tag, data: { tag } });
    const until = scheduledAt + 30 * 60_000;
    const message = expect.objectContaining({ tag });
    expect(toBrowsers).toHaveBeenCalledWith('cuenta-pasajera', 'passenger', message, until);
    toBrowsers.mockRestore();
  });

  test('a driver is told what became of a payment of their debt', async () => {
    const { world } = service;
    const driver = await signIn(service, 'conductor');
    await driver.call('POST', '/driver/push-token', { token: PHONE, platform: 'android' });
    world.ledger.move('commission/prueba', 'driver/cuenta-conductor', 'kelto', 1500);
    payOrder(world, orderDebt(world, 'cuenta-conductor', 10));
    const missing = orderDebt(world, 'cuenta-conductor', 5);
    reviewOrder(world, missing);
    refuseReport(world, missing);
    expect(await arrivals()).toMatchObject([
      { title: 'Abono confirmado', body: 'Recibimos $10,00. Aún debes $5,00.' },
      { title: 'No encontramos tu pago', body: expect.stringContaining(missing.code) },
    ]);
  });

  test('a driver is told which reservation was cancelled, and of a series only once', async () => {
    const { world, clock } = service;
    const driver = await signIn(service, 'conductor');
    await driver.call('POST', '/driver/push-token', { token: PHONE, platform: 'android' });
    const passenger = world.accounts.get('cuenta-pasajera')!;
    const quote = { id: 'cotizacion', wishes: sampleRide() };
    const reserve = (occurrenceCount: number, days: number) =>
      book(world, passenger, quote, {
        scheduledAt: Date.parse('2027-01-01T12:10:00Z') + days * DAY_MS,
        preference: 'ANY',
        frequency: occurrenceCount > 1 ? 'DAILY' : 'ONCE',
        occurrenceCount,
        fallbackAllowed: true,
      });
    clock.set(Date.parse('2027-01-01T12:00:00Z'));
    const [begun, single, ...series] = [...reserve(1, 0), ...reserve(1, 4), ...reserve(3, 5)];
    // No driver has accepted the last one.
    for (const each of [begun!, single!, ...series.slice(0, 2)]) {
      acceptReservation(
        world,
        each,
        world.accounts.get('cuenta-conductor')!,
        world.units.get('unidad-conductor-1')!,
      );
    }
    const path = '/client/scheduled-rides';
    const { call } = await signIn(service, 'pasajera');
    activateReservation(world, begun!);
    await call('DELETE', `/client/ride-requests/${begun!.rideId}`);
    for (const _ of 'twice') await call('DELETE', `${path}/${single!.id}`);
    await call('DELETE', `${path}/series/${series[0]!.seriesId}`);
    const told = (await arrivals()).filter(({ data }) => data.targetMode === 'DRIVER');
    expect(told).toMatchObject([
      // This driver was offline when their passenger asked for the ride.
      {
        body: expect.stringMatching(/^Tu pasajero del 1 ene\..*ya pidió su viaje/),
      },
      {
        body: 'Tu pasajero canceló su viaje del 1 ene., 08:10 a.\u00a0m. en Sector Catedral de Maturín, Avenida Bolívar.',
      },
      {
        body: 'Tu pasajero canceló su viaje del 5 ene., 08:10 a.\u00a0m. en Sector Catedral de Maturín, Avenida Bolívar.',
        data: { type: 'JOURNEY_UPDATED' },
      },
      {
        body: 'Tu pasajero canceló 2 viajes reservados, el primero el 6 ene., 08:10 a.\u00a0m. en Sector Catedral de Maturín, Avenida Bolívar.',
        tag: promiseTag('cuenta-conductor', series[0]!.id),
      },
    ]);
  });
});

describe('messages to browsers', () => {
  const browser = createECDH('prime256v1');
  const p256dh = browser.generateKeys('base64url');
  const auth = randomBytes(16);
  const subscription = {
    endpoint: 'https://push.example.com/abc',
    keys: { p256dh, auth: auth.toString('base64url') },
  };

  /** Decrypts a message as the browser does. */
  function open(sealed: Buffer): string {
    const salt = sealed.subarray(0, 16);
    const sender = sealed.subarray(21, 86);
    const derive = (secret: Buffer, salting: Buffer, info: Buffer, bytes: number) =>
      Buffer.from(hkdfSync('sha256', secret, salting, info, bytes));
    const info = Buffer.concat([
      Buffer.from('WebPush: info\0'),
      Buffer.from(p256dh, 'base64url'),
      sender,
    ]);
    const secret = derive(browser.computeSecret(sender), auth, info, 32);
    const decipher = createDecipheriv(
      'aes-128-gcm',
      derive(secret, salt, Buffer.from('Content-Encoding: aes128gcm\0'), 16),
      derive(secret, salt, Buffer.from('Content-Encoding: nonce\0'), 12),
    );
    decipher.setAuthTag(sealed.subarray(-16));
    const text = Buffer.concat([decipher.update(sealed.subarray(86, -16)), decipher.final()]);
    expect(text.at(-1)).toBe(2);
    return text.subarray(0, -1).toString();
  }

  test('only the subscribed browser can read them, until its subscription ends', async () => {
    const sent: [string, Record<string, string>, Buffer][] = [];
    const post = async (...call: (typeof sent)[number]) => (sent.push(call) === 1 ? 201 : 410);
    const clock = new Clock();
    const browsers = new Browsers({
      sessions: { isAlive: (id) => id === 'sesion-a' },
      clock,
      journal: await Journal.open(),
      keys: newWebPushKeys(),
      post,
    });
    const owner = { accountId: 'cuenta-a', sessionId: 'sesion-a' };
    browsers.subscribe(owner, { ...subscription, endpoint: 'https://push.example.com/former' });
    browsers.subscribe(owner, subscription);
    const tag = reservationTag('cuenta-a', 'reserva-1');
    const message = { type: 'RIDE_SCHEDULED', title: 'Hola', body: 'Mundo', tag };
    const push = () =>
      browsers.push('cuenta-a', 'passenger', message, clock.now() + 10 * 3_600_000);

    await browsers.push('cuenta-b', 'passenger', message);
    expect(sent).toHaveLength(0);
    await push();
    const [address, headers, body] = sent[0] as (typeof sent)[number];
    expect(address).toBe(subscription.endpoint);
    expect(headers.authorization).toMatch(/^vapid t=[\w-]+\.[\w-]+\.[\w-]{86}, k=[\w-]{87}$/);
    // The phone may be offline until the next morning. Then it gets only the newest message.
    expect(headers).toMatchObject({ ttl: '36000', topic: expect.stringMatching(/^[\w-]{32}$/) });
    expect(JSON.parse(open(body))).toEqual({
      ...message,
      userId: 'cuenta-a',
      targetMode: 'passenger',
    });

    await push(); // answered by 410: gone
    await push();
    browsers.subscribe({ ...owner, sessionId: 'ended' }, subscription);
    await push();
    expect(sent).toHaveLength(2);
  });

  test('an account can’t flood others, but still gets what matters', async () => {
    const sent: string[] = [];
    const clock = new Clock();
    const browsers = new Browsers({
      sessions: { isAlive: (id) => id !== 'ended' },
      clock,
      journal: await Journal.open(),
      keys: newWebPushKeys(),
      post: async (address) => sent.push(address) && 201,
    });
    const subscribe = (name: string, sessionId = name) =>
      browsers.subscribe(
        { accountId: 'cuenta-a', sessionId },
        { ...subscription, endpoint: `https://push.example.com/${name}` },
      );
    const push = async (type = 'PROXIMITY') => {
      sent.length = 0;
      await browsers.push('cuenta-a', 'passenger', { type, title: 'Hola', body: 'Mundo' });
      return sent.map((address) => address.split('/').at(-1));
    };
    subscribe('own');
    subscribe('own', 'next session');
    const others = Array.from({ length: 12 }, (_, index) => `b${index}`);
    for (const name of others.slice(0, 5)) subscribe(name);
    subscribe('gone', 'ended');
    subscribe('own', 'third session');
    for (const name of others.slice(5)) subscribe(name);
    expect(await push()).toEqual([...others.slice(3, 5), 'own', ...others.slice(5)]);

    for (let time = 1; time < 30; time += 1) expect(await push()).toHaveLength(10);
    expect(await push()).toEqual([]);
    expect(await push('DRIVER_ARRIVED')).toHaveLength(10);
    await clock.advance(60_000);
    expect(await push()).toHaveLength(10);
  });
});
