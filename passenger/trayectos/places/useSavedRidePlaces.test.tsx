import { act, waitFor } from 'expo-router/testing-library';

import { ridePlacesKey } from '@/core/storage/keys';
import { storage } from '@/core/storage/secureItems';
import { openScreen } from '@/testing/openScreen';
import { serviceInTests } from '@/testing/serviceInTests';

import { type SavedPlacesStore, useSavedRidePlaces } from './useSavedRidePlaces';

const service = serviceInTests();
const PATH = '/client/saved-places';
const USER = 'cuenta-pasajera';

let [places, others] = [{} as SavedPlacesStore, {} as SavedPlacesStore];

async function open({ kept = {}, userId = USER }: { kept?: object; userId?: string } = {}) {
  await storage.setItemAsync(ridePlacesKey(userId || undefined), JSON.stringify(kept));
  function Planner() {
    places = useSavedRidePlaces(userId || undefined);
    others = useSavedRidePlaces(userId || undefined);
    return null;
  }
  await openScreen('passenger/places', Planner, { as: 'pasajera@example.com' });
  await waitFor(() => expect(places.ready).toBe(true));
}
const kept = async () => JSON.parse((await storage.getItemAsync(ridePlacesKey(USER))) ?? '{}');
const shows = (...expected: string[][]) =>
  waitFor(() =>
    expect(places.savedPlaces.map(({ kind, address }) => [kind, address])).toEqual(expected),
  );

beforeEach(() => {
  const account = service.world.accounts.find('pasajera@example.com')!;
  service.world.accounts.update(account, { savedPlaces: [] });
});

test('a home stored only on the device moves to the service, and stays away once removed', async () => {
  await open({ kept: { home: { address: 'Calle 1' }, recent: ['Calle 9'], more: 1 } });
  await shows(['HOME', 'Calle 1']);
  expect(places.home?.id).not.toMatch(/^local-/);
  expect(await kept()).toEqual({ recent: ['Calle 9'], more: 1 });

  await act(() => places.removePlace('home'));
  await act(async () => void (await places.reload()));
  await shows();
});

test('a place that can’t be moved to the service now stays, and moves the next time', async () => {
  const home = { address: 'Calle 1' };
  service.faults.next(PATH, {});
  service.faults.next(PATH, { status: 422 });
  await open({ kept: { home } });
  await shows(['HOME', 'Calle 1']);
  expect(await kept()).toEqual({ home });

  await act(async () => void (await places.reload()));
  await waitFor(() => expect(places.home?.id).not.toMatch(/^local-/));
  expect(await kept()).toEqual({});
});

test('a place is saved and removed even if the answer is lost', async () => {
  await open();
  service.faults.next(PATH, { lostAnswer: true });
  await act(() => places.savePlace('home', 'Calle 1'));
  await shows(['HOME', 'Calle 1']);
  service.faults.next(`${PATH}/${places.home!.id}`, { lostAnswer: true });
  await act(() => places.removePlace('home'));
  await shows();
});

test('home stays in the list, however many places were saved since, and without the service', async () => {
  const account = service.world.accounts.find('pasajera@example.com')!;
  const others = Array.from({ length: 14 }, (_, index) => `Calle ${index}`);
  service.world.accounts.update(account, {
    savedPlaces: [...others, 'Mi calle'].map((address) => ({
      id: address,
      label: address,
      address,
      kind: address === 'Mi calle' ? 'HOME' : 'CUSTOM',
    })),
  });
  await open();
  await waitFor(() => expect(places.home?.address).toBe('Mi calle'));
  const shown = [...others.slice(0, 11), 'Mi calle'];
  expect(places.savedPlaces.map(({ id }) => id)).toEqual(shown);

  service.faults.always(PATH, { status: 503 });
  await act(async () => void (await places.reload()));
  await waitFor(() => expect(places.ready).toBe(true));
  expect(places.savedPlaces.map(({ id }) => id)).toEqual(shown);
});

test('without the service, the device’s own places are shown and can be removed', async () => {
  service.faults.always(PATH, { status: 404 });
  await open({ kept: { work: { address: 'Calle 2' } } });
  expect(places.work).toMatchObject({ id: 'local-work', label: 'Trabajo' });
  const calls = service.faults.calls(PATH);
  await act(() => places.removeSavedPlace('local-work'));
  await shows();
  expect(service.faults.calls(PATH)).toBe(calls);
  await expect(places.saveCustomPlace({ label: 'Gimnasio', address: 'Calle 3' })).rejects.toThrow();
  expect(await kept()).toEqual({});
});

test('a new workplace replaces the old one, while other places are added', async () => {
  await open();
  await act(() => places.savePlace('work', ' Calle 2 '));
  await act(async () => void (await places.saveCustomPlace({ label: 'Gimnasio', address: 'C 3' })));
  await act(() => places.savePlace('work', 'Calle 4'));
  await act(() => places.savePlace('home', ' '));
  await shows(['WORK', 'Calle 4'], ['CUSTOM', 'C 3']);
});

test('a list that was read before a change doesn’t undo it', async () => {
  await open();
  service.faults.next(PATH, { delayMs: 500, body: '{"ok":true,"data":[]}' });
  const calls = service.faults.calls(PATH);
  let early: Promise<unknown> = Promise.resolve();
  await act(async () => {
    early = places.reload();
    await waitFor(() => expect(service.faults.calls(PATH)).toBe(calls + 1));
  });
  await act(() => places.savePlace('work', 'Calle 2'));
  await act(async () => void (await early));
  await waitFor(() => expect(places.ready).toBe(true));
  expect(places.work?.address).toBe('Calle 2');
});

test('two screens can remember destinations at the same time without losing any', async () => {
  await open({ kept: { recent: ['a', 'b', 'c', 'd'] } });
  const [e, b] = [{ address: 'E ', lat: 9.7, lng: -63.1 }, { address: 'B' }];
  await act(async () => void (await Promise.all([places.remember(e), others.remember(b)])));
  const stored = ['a', 'c', 'd'].map((address) => ({ address }));
  await waitFor(() => expect(places.recent).toEqual([b, { ...e, address: 'E' }, ...stored]));
  expect((await kept()).recent).toEqual(places.recent);
});

test('a guest has destinations but can’t save places', async () => {
  await open({ userId: '' });
  await act(() => places.remember({ address: 'Calle 5' }));
  await waitFor(() => expect(places.recent).toEqual([{ address: 'Calle 5' }]));
  await expect(places.savePlace('home', 'Calle 1')).rejects.toThrow(
    'Inicia sesión para guardar lugares.',
  );
  expect(await kept()).toEqual({});
});
