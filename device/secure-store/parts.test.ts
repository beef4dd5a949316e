/*
 * Tests how long values are split and keys encoded, over a simulated keystore that enforces its
 * own limits on both. The phone is reset before each test, so entries of one can't affect the
 * next.
 */
import { resetPhone } from '@/device/simulated/phone';

import { secureStore, secureStoreControls } from './index.simulated';
import { encodeKey } from './parts';

beforeEach(resetPhone);

test('keys and values are stored that the keystore itself would refuse', async () => {
  const key = 'kelto:shared-ride-places:ana@example.com';
  // 8,400 UTF-16 units, or 9,800 bytes, which are stored as 14 parts of 600 units.
  const long = 'Urdaneta 🚐 '.repeat(700);
  await secureStore.setItem(key, long);
  expect(await secureStore.getItem(key)).toBe(long);

  await secureStore.setItem(key, 'short');
  expect(await secureStore.getItem(key)).toBe('short');
  // The short value needs a single entry, so this proves that the 14 former parts are gone.
  expect(Object.keys(secureStoreControls.contents())).toHaveLength(1);

  await secureStore.setItem(key, long);
  await secureStore.deleteItem(key);
  // The second deletion finds nothing and must still succeed.
  await secureStore.deleteItem(key);
  expect(secureStoreControls.contents()).toEqual({});
  expect(await secureStore.getItem(key)).toBeNull();
});

test('a value that the phone can’t read any more is replaced and deleted', async () => {
  for (const key of ['token', 'flag']) {
    await secureStore.setItem(key, 'old');
    secureStoreControls.spoil(key);
    await expect(secureStore.getItem(key)).rejects.toThrow('decrypt');
  }
  await secureStore.setItem('token', 'new');
  await secureStore.deleteItem('flag');
  expect(await secureStore.getItem('token')).toBe('new');
  expect(await secureStore.getItem('flag')).toBeNull();
});

test('a value that is read while it is being replaced is never incomplete', async () => {
  const [before, after] = ['a'.repeat(5000), 'b'.repeat(5000)];
  await secureStore.setItem('session', before);
  // Not awaited, so that the reads below overlap with the writing of the nine new parts and the
  // removal of the old ones.
  const writing = secureStore.setItem('session', after);
  const seen = await Promise.all(Array.from({ length: 20 }, () => secureStore.getItem('session')));
  await writing;
  for (const value of seen) expect([before, after]).toContain(value);
});

test('a value with thousands of parts is stored within seconds', async () => {
  // 1,890,000 characters make 3,150 parts.
  const long = 'a'.repeat(7 * 270_000);
  const start = performance.now();
  await secureStore.setItem('long', long);
  expect(performance.now() - start).toBeLessThan(4000);
  expect(await secureStore.getItem('long')).toBe(long);
});

// A dot before an x is encoded as well; otherwise "a:b" and "a.x3a.b" would end up under the same
// name.
test.each([
  ['kelto.theme.mode.v1', 'kelto.theme.mode.v1'],
  ['a:b', 'a.x3a.b'],
  ['a.x3a.b', 'a.x2e.x3a.b'],
])('the key %s is stored as %s', (key, name) => {
  expect(encodeKey(key)).toBe(name);
});
