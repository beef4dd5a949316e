import { openServer } from './databaseServer';
import { openStore } from './postgres';
import { ALL_PAST, Replaced, Unstorable } from './store';

/**
 * What the mocked server knows. A connection that the service has given up may still hold the lock.
 */
const mockServer = { owner: '', holder: 0, lines: 0, isBusy: false, refusals: 0, lockTries: 0 };
/** The listeners for the errors of each connection, in the order in which they were opened. */
const mockListeners: (() => void)[] = [];
/** How long the server needs to write one record. Deleting everybody's history takes a minute. */
const mockRecordMs = 0.1;

// A minute of waiting takes a second.
jest.mock('node:timers/promises', () => ({
  setTimeout: (ms: number) => new Promise((resolve) => void setTimeout(resolve, ms / 60)),
}));

interface QueryConfig {
  text: string;
  values?: unknown[];
  query_timeout: number;
}

jest.mock('pg', () => ({
  Client: class {
    processID = (mockServer.lines += 1);
    on(_event: 'error', listener: () => void) {
      mockListeners.push(listener);
    }
    async connect() {
      mockServer.refusals -= 1;
      if (mockServer.refusals >= 0) throw Object.assign(new Error(), { code: 'ECONNREFUSED' });
    }
    async end() {
      // While the server is busy, it doesn't notice that the connection was closed.
      if (!mockServer.isBusy && mockServer.holder === this.processID) mockServer.holder = 0;
    }
    async query(question: string | QueryConfig, values: unknown[] = []) {
      const text = typeof question === 'string' ? question : question.text;
      if (typeof question === 'object' && text.includes('insert into records')) {
        const { length } = JSON.parse(String(question.values?.[0]));
        const neededMs = text.includes('past as (') ? 60_000 : length * mockRecordMs;
        if (neededMs > question.query_timeout) throw new Error('Query read timeout');
      }
      if (text.includes('to_regclass')) return { rows: [{ isReady: true }] };
      if (text.includes('pg_terminate_backend') && mockServer.holder === values[1]) {
        mockServer.holder = 0;
      }
      if (text.includes('pg_try_advisory_lock')) {
        mockServer.lockTries -= 1;
        if (mockServer.lockTries === 0) mockServer.holder = 0;
        mockServer.holder ||= this.processID;
        return { rows: [{ free: mockServer.holder === this.processID }] };
      }
      if (text.startsWith('insert into owner')) mockServer.owner = String(values[0]);
      if (text.includes('token from owner')) return { rows: [{ token: mockServer.owner }] };
      if (text === 'write' && mockServer.isBusy) throw new Error('Query read timeout');
      return { rows: [] };
    }
  },
}));

test('a database that was busy is used again, unless another service has used it in the meantime', async () => {
  const database = await openServer('postgres://localhost');
  mockServer.isBusy = true;
  await expect(database.query('write')).rejects.toThrow('timeout');
  await expect(database.query('write')).rejects.toThrow('timeout');
  mockServer.isBusy = false;
  await expect(database.query('write')).resolves.toEqual({ rows: [] });

  mockServer.isBusy = true;
  await expect(database.query('write')).rejects.toThrow('timeout');
  Object.assign(mockServer, { isBusy: false, holder: 99, owner: 'another' });
  await expect(database.query('write')).rejects.toThrow(Replaced);
}, 20_000);

test('a service waits until the database has started and the lock of a crashed service is free', async () => {
  const report = jest.spyOn(console, 'info').mockImplementation();
  Object.assign(mockServer, { holder: 99, refusals: 3, lockTries: 150 });
  const database = await openServer('postgres://localhost');
  await expect(database.query('write')).resolves.toEqual({ rows: [] });
  expect(report).toHaveBeenCalledTimes(2);
  report.mockRestore();
});

test('queries that come at the same time after a lost connection share one new connection', async () => {
  Object.assign(mockServer, { holder: 0, isBusy: false });
  const database = await openServer('postgres://localhost');
  mockServer.isBusy = true;
  await expect(database.query('write')).rejects.toThrow('timeout');
  mockServer.isBusy = false;
  const { lines } = mockServer;
  await Promise.all([database.query('write'), database.query('write')]);
  expect(mockServer.lines).toBe(lines + 1);
});

test.each([
  ['queries', 'query'],
  ['long reads', 'look'],
] as const)(
  'a late error of an old connection doesn’t interrupt %s on the new one',
  async (_, ask) => {
    Object.assign(mockServer, { holder: 0, isBusy: false });
    const database = await openServer('postgres://localhost');
    mockServer.isBusy = true;
    await expect(database[ask]('write', [])).rejects.toThrow('timeout');
    mockServer.isBusy = false;
    await database[ask]('write', []);
    const { lines } = mockServer;
    mockListeners.at(-2)?.();
    await database[ask]('write', []);
    expect(mockServer.lines).toBe(lines);
    mockListeners.at(-1)?.();
    await database[ask]('write', []);
    expect(mockServer.lines).toBe(lines + 1);
  },
);

test('writes get the time that they need: hours of changes, or deleting everybody’s history', async () => {
  Object.assign(mockServer, { holder: 0, isBusy: false });
  const store = await openStore({ url: 'postgres://localhost', folder: '' });
  const changes = Array.from({ length: 150_000 }, (_, index) => ({
    kind: 'ride',
    id: `viaje-${index}`,
    document: { id: `viaje-${index}` },
  }));
  await store.write(changes);
  await store.write([{ kind: ALL_PAST, id: 'all', document: null }]);
  const tooLong = { toJSON: () => 'x'.repeat(2 ** 29) };
  // After this error, the journal tries the same changes in halves.
  await expect(store.write([{ kind: 'photo', id: 'a', document: tooLong }])).rejects.toThrow(
    Unstorable,
  );
});
