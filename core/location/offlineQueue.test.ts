import { signIn } from '@/backend/testing/people';
import { OFFLINE_QUEUE_KEY, TOKEN_KEY } from '@/core/storage/keys';
import { setStoredItem } from '@/core/storage/secureItems';
import { plainStore } from '@/device/plain-store';
import { freshContext } from '@/device/simulated/scriptContext';
import { serviceInTests } from '@/testing/serviceInTests';

import type * as OfflineQueue from './offlineQueue';
import { enqueueOffline, flushOfflineQueue, readOfflineQueue } from './offlineQueue';

const SYNC = '/driver/offline-sync';
const UNIT = 'unidad-mixta';
const REPORT = { type: 'TRAFFIC', severity: 'MEDIUM' };

const service = serviceInTests();

beforeEach(async () => {
  await setStoredItem(TOKEN_KEY, (await signIn(service, 'mixta')).token);
});

const waiting = async () =>
  (await readOfflineQueue()).map(({ kind, unitId, payload }) =>
    [kind, unitId, ...Object.values(payload)].join(' '),
  );

test('the queue keeps only the last position of a unit, and every action in order', async () => {
  await enqueueOffline('LOCATION', 'A', { lat: 1 });
  await enqueueOffline('PAUSE', 'A', {});
  await enqueueOffline('LOCATION', 'A', { lat: 2 });
  await enqueueOffline('LOCATION', 'B', { lat: 3 });
  await enqueueOffline('RESUME', 'A', {});
  expect(await enqueueOffline('LOCATION', 'A', { lat: 4 })).toBe(4);
  expect(await waiting()).toEqual(['PAUSE A', 'LOCATION B 3', 'RESUME A', 'LOCATION A 4']);
});

test('actions that are added at the same time all stay, up to the latest 200', async () => {
  const counts = await Promise.all(
    Array.from({ length: 201 }, (_, index) => enqueueOffline('INCIDENT', 'A', { index })),
  );
  expect(counts.slice(-2)).toEqual([200, 200]);
  const queue = await waiting();
  expect(queue).toHaveLength(200);
  expect([queue[0], queue.at(-1)]).toEqual(['INCIDENT A 1', 'INCIDENT A 200']);
});

test.each(['{"items":[]}', 'x', ''])('a stored %j counts as an empty queue', async (stored) => {
  await plainStore.setItem(OFFLINE_QUEUE_KEY, stored);
  const before = service.faults.calls(SYNC);
  expect(await flushOfflineQueue()).toEqual({ processed: 0, failed: 0, remaining: 0 });
  expect(service.faults.calls(SYNC)).toBe(before);
  expect(await enqueueOffline('PAUSE', 'A', {})).toBe(1);
});

test('a flush sends everything to the service', async () => {
  await enqueueOffline('INCIDENT', UNIT, REPORT);
  await enqueueOffline('PAUSE', UNIT, {});
  expect(await flushOfflineQueue()).toMatchObject({ processed: 2, failed: 0, remaining: 0 });
  expect(service.world.incidents.all()).toMatchObject([{ unitId: UNIT, ...REPORT }]);
  expect(await waiting()).toEqual([]);
});

test.each<[string, (ids: string[]) => object, string[]]>([
  [
    'one accepted, one refused, one not mentioned',
    ([a, b]) => ({
      results: [
        { id: a, ok: true },
        { id: b, ok: false },
      ],
      processed: 1,
      failed: 1,
    }),
    ['RESUME A', 'INCIDENT A'],
  ],
  ['no results', () => ({ processed: 0 }), ['PAUSE A', 'RESUME A', 'INCIDENT A']],
])('after an answer with %s, only accepted items leave the queue', async (_name, answer, left) => {
  for (const kind of ['PAUSE', 'RESUME', 'INCIDENT'] as const) await enqueueOffline(kind, 'A', {});
  const data = answer((await readOfflineQueue()).map(({ id }) => id));
  service.faults.next(SYNC, { body: JSON.stringify({ ok: true, data }) });
  expect(await flushOfflineQueue()).toEqual({ failed: 0, ...data, remaining: left.length });
  expect(await waiting()).toEqual(left);
});

test('a failed flush changes nothing', async () => {
  await enqueueOffline('PAUSE', UNIT, {});
  service.faults.next(SYNC, { status: 500 });
  await expect(flushOfflineQueue()).rejects.toMatchObject({ status: 500 });
  expect(await waiting()).toEqual([`PAUSE ${UNIT}`]);
});

test('items that are added during a flush stay, even those of the background task', async () => {
  const background: typeof OfflineQueue = freshContext(() => require('./offlineQueue'));
  await enqueueOffline('LOCATION', UNIT, { lat: 1 });
  await enqueueOffline('PAUSE', UNIT, {});

  const before = service.faults.calls(SYNC);
  service.faults.next(SYNC, { delayMs: 100 });
  const flushed = flushOfflineQueue();
  while (service.faults.calls(SYNC) === before) {
    await new Promise((resolve) => void setTimeout(resolve, 5));
  }
  await background.enqueueOffline('LOCATION', UNIT, { lat: 2 });
  await enqueueOffline('RESUME', UNIT, {});

  expect(await flushed).toMatchObject({ processed: 2, remaining: 2 });
  expect(await waiting()).toEqual([`LOCATION ${UNIT} 2`, `RESUME ${UNIT}`]);
});
