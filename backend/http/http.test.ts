import { once } from 'node:events';
import { get, request } from 'node:http';
import type { IncomingMessage } from 'node:http';
import { connect } from 'node:net';

import { sites } from '../desk/sites';
import { startService } from '../service';
import type { Service } from '../service';
import { signIn, stranger } from '../testing/people';
import type { Person } from '../testing/people';

let service: Service;
let person: Person;
beforeAll(async () => {
  service = await startService({ port: 0, devLevers: true });
  person = await signIn(service, 'pasajera');
});
afterEach(() => service.faults.clear());
afterAll(() => service.stop());

test.each([
  ['GET', '/nada', '', 404],
  ['POST', '/auth/me', '{}', 404],
  ['POST', '/auth/login', '{"emailOrPhone":', 400],
  ['POST', '/auth/login', '"texto"', 400],
  ['POST', '/auth/login', '', 400],
  ['GET', '/auth/me', '', 401],
  ['GET', '/maps/%E0%A4%A', '', 400],
])(
  '%s %s with body <%s> fails with a message in JSON and status %d',
  async (method, path, body, status) => {
    const response = await fetch(service.apiUrl + path, {
      method,
      headers: { 'content-type': 'application/json' },
      body: body || undefined,
    });
    expect(response.status).toBe(status);
    const answer = await response.json();
    expect(answer).toEqual({ ok: false, message: expect.stringMatching(/^[A-Z].+\.$/) });
  },
);

test('a service that listens at another address also answers at 127.0.0.1', async () => {
  const host = process.platform === 'linux' ? '127.0.0.2' : '::1';
  const other = await startService({ port: 0, host });
  try {
    expect((await fetch(`${other.apiUrl}/auth/me`)).status).toBe(401);
  } finally {
    await other.stop();
  }
  await expect(fetch(other.apiUrl)).rejects.toThrow();
});

test('a page of another origin may call and read the service', async () => {
  const preflight = await fetch(`${service.apiUrl}/client/push-token`, {
    method: 'OPTIONS',
    headers: {
      origin: 'http://web.localhost:8081',
      'access-control-request-method': 'DELETE',
      'access-control-request-headers': 'authorization,content-type,cache-control',
    },
  });
  expect(preflight.ok).toBe(true);
  const allowed = (name: string) => preflight.headers.get(`access-control-allow-${name}`);
  expect(allowed('origin')).toBe('*');
  expect(allowed('methods')).toContain('DELETE');
  expect(allowed('headers')).toContain('cache-control');

  const refused = await fetch(`${service.apiUrl}/auth/me`);
  expect(refused.headers.get('access-control-allow-origin')).toBe('*');
  expect(refused.headers.get('access-control-expose-headers')).toBe('date, retry-after');
  // The header has the service's time, not the machine's.
  await service.clock.advance(600_000);
  const { headers } = await fetch(`${service.apiUrl}/auth/me`);
  const ahead = Date.parse(headers.get('date') ?? '') - Date.now();
  expect(Math.round(ahead / 60_000)).toBe(10);
});

test('fields that a call doesn’t expect are ignored', async () => {
  const { data } = await person.call('PUT', '/client/preferences', {
    nearby: true,
    alerts: false,
    quiet: false,
    role: 'DRIVER',
  });
  expect(data).toEqual({ preferences: { nearby: true, alerts: false, quiet: false } });
});

test('an invalid field is logged by its name, but only once and without its value', async () => {
  const log = jest.spyOn(console, 'warn').mockImplementation();
  for (const secret of ['clave', 'secreto']) {
    const body = { alerts: false, [secret]: 1, nearby: { [secret]: secret }, quiet: false };
    expect((await person.call('PUT', '/client/preferences', body)).status).toBe(400);
  }
  expect(log.mock.calls).toEqual([['Invalid input for PUT /api/v1/client/preferences: nearby']]);
  log.mockRestore();
});

test('a call with a photo may have a long body, but a sign-in may not', async () => {
  const long = { emailOrPhone: 'x'.repeat(70_000), password: '' };
  expect((await stranger(service)('POST', '/auth/login', long)).status).toBe(413);
  const { call } = await signIn(service, 'pasajera');
  const photo = { imageBase64: 'A'.repeat(100_000), mimeType: 'image/png' };
  expect((await call('POST', '/client/profile/avatar', photo)).status).toBe(400);
});

test('a long body may contain photos, but not thousands of small values', async () => {
  const values = { imageBase64: Array(70_000).fill(0), mimeType: 'image/png' };
  expect((await person.call('POST', '/client/profile/avatar', values)).status).toBe(413);
});

test('an account that begins many long calls loses the oldest ones, and can still send a photo', async () => {
  const headers = {
    authorization: `Bearer ${person.token}`,
    'content-type': 'application/json',
    'content-length': 100_000,
  };
  const address = `${service.apiUrl}/client/profile/avatar`;
  const closed: Error[] = [];
  const calls = Array.from({ length: 6 }, () => {
    const call = request(address, { method: 'POST', headers, agent: false });
    call.on('error', (error) => closed.push(error)).write('{');
    return call;
  });
  while (closed.length < 2) await new Promise((resolve) => setTimeout(resolve, 10));
  const photo = { imageBase64: 'A'.repeat(100_000), mimeType: 'image/png' };
  expect((await person.call('POST', '/client/profile/avatar', photo)).status).toBe(400);
  expect(closed.length).toBeLessThan(4);
  for (const call of calls) call.destroy();
});

describe('a connection that sends its calls without waiting for the answers', () => {
  const call = (method: string, path: string, headers = '') =>
    `${method} ${path} HTTP/1.1\r\nHost: a\r\n${headers}\r\n`;
  const open = () => connect(Number(new URL(service.url).port));

  test('stays open if it reads them, however many they become', async () => {
    const caller = open();
    const batch = [
      call('GET', '/api/v1/legal/documents/PRIVACY_POLICY').repeat(26),
      call('GET', '/api/v1/auth/me'),
      call('HEAD', '/api/v1/app-update'),
      call('OPTIONS', '/api/v1/auth/me', 'Origin: null\r\nAccess-Control-Request-Method: GET\r\n'),
      call('POST', '/api/v1/auth/login', 'Content-Length: 2\r\nContent-Type: application/json\r\n'),
      `{}${call('GET', '/socket.io/?EIO=4&transport=polling')}`,
      call('GET', '/nada'),
    ].join('');
    let text = '';
    caller.on('data', (data) => {
      text += String(data);
    });
    for (let time = 1; time <= 8; time += 1) {
      caller.write(batch);
      while (text.split('HTTP/1.1 ').length <= 32 * time) await once(caller, 'data');
    }
    expect(caller.readyState).toBe('open');
    caller.destroy();
  });

  test('keeps nobody else waiting', async () => {
    const other = await signIn(service, 'mixta');
    const caller = open();
    let text = '';
    caller.on('data', (data) => {
      text += String(data);
    });
    const answers = () => text.split('HTTP/1.1 200').length - 1;
    const token = `Authorization: Bearer ${person.token}\r\n`;
    caller.write(call('GET', '/api/v1/client/security', token).repeat(90));
    while (answers() === 0) await once(caller, 'data');
    expect((await other.call('GET', '/auth/me')).status).toBe(200);
    expect(answers()).toBeLessThan(45);
    while (answers() < 90) await once(caller, 'data');
    caller.destroy();
  });

  test('is closed if it sends hundreds at once', async () => {
    const caller = open();
    const closed = new Promise((resolve) => void caller.on('close', resolve));
    caller.on('error', () => {}); // The service may close it before it has read everything.
    caller.resume().write(call('GET', '/api/v1/app-update').repeat(300));
    await closed;
  });
});

test.each(['/', '/socket.ioX'])(
  'a connection that asks for another protocol at %s is closed',
  async (path) => {
    const caller = connect(Number(new URL(service.url).port));
    caller.write('GET /api/v1/app-update HTTP/1.1\r\nHost: a\r\n\r\n');
    await once(caller, 'data');
    caller
      .resume()
      .write(`GET ${path} HTTP/1.1\r\nHost: a\r\nConnection: Upgrade\r\nUpgrade: a\r\n\r\n`);
    await once(caller, 'close');
  },
);

test('calls can be made to fail on purpose', async () => {
  const { faults } = service;
  const me = () => person.call('GET', '/auth/me');

  faults.next('/auth/me', { status: 503, message: 'Ahora no.' });
  expect(await me()).toMatchObject({ status: 503, message: 'Ahora no.' });
  expect((await me()).status).toBe(200);

  faults.always(/^\/auth\//, { status: 429, retryAfter: 60 });
  const limited = await fetch(`${service.apiUrl}/auth/me`);
  expect([limited.status, limited.headers.get('retry-after')]).toEqual([429, '60']);
  faults.clear();

  faults.next('/auth/me', { status: 502, body: '<html>' });
  const broken = await fetch(`${service.apiUrl}/auth/me`);
  expect([broken.status, await broken.text()]).toEqual([502, '<html>']);
});

test('a delayed answer arrives once its time has passed', async () => {
  service.faults.next('/auth/me', { delayMs: 60_000 });
  let isThere = false;
  const answer = person.call('GET', '/auth/me').then(({ status }) => {
    isThere = true;
    return status;
  });
  await person.call('GET', '/client/security');
  expect(isThere).toBe(false);
  await service.clock.advance(60_000);
  expect(await answer).toBe(200);
});

test('a call takes effect even if its answer is lost', async () => {
  const path = '/client/favorites/routes/trayecto-t-02';
  service.faults.next(path, { lostAnswer: true });
  await expect(person.call('POST', path)).rejects.toThrow();
  const { data } = await person.call('GET', '/client/favorites');
  expect(data.favoriteRoutes).toMatchObject([{ code: 'T-02' }]);
});

describe('the developer’s calls', () => {
  const outbox = (headers: Record<string, string>) =>
    fetch(`${service.url}/dev/outbox`, { headers }).then(({ status }) => status);

  test('only answer this machine and its own pages', async () => {
    const { port } = new URL(service.url);
    expect(await outbox({})).toBe(200);
    expect(await outbox({ origin: `http://passenger.localhost:${port}` })).toBe(200);
    expect(await outbox({ origin: 'https://example.com' })).toBe(403);
    expect(await outbox({ origin: 'http://localhost:1' })).toBe(403);
    expect(await outbox({ origin: 'null' })).toBe(403);
    expect(await outbox({ 'x-forwarded-for': '203.0.113.7' })).toBe(403);
    expect(await answerTo(`GET /dev/outbox HTTP/1.1\r\nHost: example.com:${port}`)).toMatch(
      / 403 /,
    );
  });

  test('don’t exist while they are switched off, or behind a proxy', async () => {
    const closed = await startService({ port: 0 });
    const behindProxy = await startService({
      port: 0,
      devLevers: true,
      publicOrigin: 'https://kelto.example.com',
    });
    for (const service of [closed, behindProxy]) {
      expect((await fetch(`${service.url}/dev/outbox`)).status).toBe(404);
      await service.stop();
    }
  });

  test.each([
    [true, '/', 200],
    [false, '/', 403],
    [false, '/?desk=secret', 200],
  ])(
    'only answer pages that got the key (local town: %s, page: %s, status: %d)',
    async (isDesk, page, status) => {
      const deskKey = 'secret';
      const town = await startService({
        port: 0,
        devLevers: true,
        deskKey,
        sites: sites({ deskKey, isDesk }),
      });
      const { port } = new URL(town.url);
      const ask = async (path: string, host: string, cookie = '') => {
        const headers = { host: `${host}:${port}`, cookie };
        const call = get({ port, path, headers });
        const [answer] = (await once(call, 'response')) as [IncomingMessage];
        answer.resume();
        const given = answer.headers['set-cookie']?.[0]?.split(';')[0];
        return { status: answer.statusCode, cookie: given };
      };
      // A stranger's call, as a proxy on this machine forwards it.
      const strangers = await ask(page.replace('secret', 'guess'), '127.0.0.1');
      expect(strangers).toEqual({ status: 200, cookie: undefined });
      expect((await ask('/dev/outbox', '127.0.0.1')).status).toBe(403);

      const own = await ask(page, 'passenger.localhost');
      expect((await ask('/dev/outbox', 'passenger.localhost', own.cookie)).status).toBe(status);
      expect((await ask('//a:b.js', 'web.localhost')).status).toBe(400);
      await town.stop();
    },
  );

  /** Sends a raw request, since `fetch` sets the Host header itself. */
  const answerTo = (request: string) =>
    new Promise<string>((resolve) => {
      const socket = connect(Number(new URL(service.url).port), '127.0.0.1');
      socket.once('data', (data) => resolve(String(data)));
      socket.end(`${request}\r\nConnection: close\r\n\r\n`);
    });
});

test('public calls work even with an invalid token', async () => {
  const call = stranger(service, 'nonsense');
  expect((await call('GET', '/legal/documents/PRIVACY_POLICY')).status).toBe(200);
  expect((await call('GET', '/app-update')).status).toBe(200);
  expect((await call('GET', '/uploads/nothing.png')).status).toBe(404);
});

test('a long answer is compressed if the caller accepts that, and its content stays the same', async () => {
  const ask = async (path: string, encoding: string) => {
    const response = await fetch(service.apiUrl + path, {
      headers: { 'accept-encoding': encoding },
    });
    return { encoding: response.headers.get('content-encoding'), text: await response.text() };
  };
  const LONG = '/legal/documents/PRIVACY_POLICY';
  const plain = await ask(LONG, 'identity');
  expect(plain.encoding).toBeNull();
  expect(JSON.parse(plain.text)).toMatchObject({ ok: true });
  expect(await ask(LONG, 'gzip, br')).toEqual({ encoding: 'gzip', text: plain.text });
  expect(await ask('/app-update', 'gzip')).toMatchObject({ encoding: null });
});
