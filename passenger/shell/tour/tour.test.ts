/*
 * Drives the tour without React, with simulated storage, fake timers and views that answer
 * measurements at once. The callback that opens a tab reports the new place straight back to the
 * tour, as the router and the provider do in the app. The tests then move the clock and read the
 * step and the highlight from the store.
 */
import { tourKey } from '@/core/storage/keys';
import { getStoredItem, setStoredItem } from '@/core/storage/secureItems';
import { resetPhone } from '@/device/simulated/phone';

import { onboardingComplete } from '../onboardingFlag';
import { TAB_PATHS, tabFromPath, type TourTab } from './steps';
import { createTour, type Measurable } from './tour';

test.each([
  ['/passenger/(tabs)', 'index'],
  ['/passenger', 'index'],
  ['/passenger/(tabs)/profile/security', 'profile'],
  ['/passenger/login', null],
  ['/home', null],
])('the path %s belongs to the tab %s', (path, tab) => {
  expect(tabFromPath(path)).toBe(tab);
});

const view = (x: number, y: number, width: number, height: number): Measurable => ({
  measureInWindow: (answer) => answer(x, y, width, height),
});

/**
 * Only the home's destination and the wallet have a view, so other steps run without a highlight.
 * A visit to null stands for a path outside the tabs.
 */
function startTour() {
  const tour = createTour((tab) => visit(tab));
  const visit = (tab: TourTab | null) =>
    tour.moveTo({ path: tab ? TAB_PATHS[tab] : '/mode', tab, userId: 'ana' });
  visit('index');
  tour.actions.hostRef(view(0, 0, 390, 800));
  tour.actions.destinationRef(view(20, 100, 200, 50));
  tour.actions.walletRef(view(100, 760, 36, 30));
  return { tour, visit, step: () => tour.store.getState().step, ...tour.actions };
}

/**
 * The async variant also lets promises settle between timers, which the storage calls need.
 */
const pass = (ms: number) => jest.advanceTimersByTimeAsync(ms);

beforeEach(() => {
  resetPhone();
  jest.useFakeTimers();
});
afterEach(() => jest.useRealTimers());

test('the tour starts once on the home, leads through the tabs and then counts as seen', async () => {
  const { tour, step, beginOnce, next } = startTour();
  await beginOnce('ana');
  // The storage has answered by now, but the start still waits for its delay of 500 ms.
  expect(step()).toBeNull();
  await pass(1000);
  // The destination at 20, 100 gets a margin of 4.
  expect(tour.store.getState()).toMatchObject({ step: 0, rect: { x: 16, y: 96 } });

  next();
  next();
  await pass(1000);
  // A tab icon has wider margins: 100 - 10 = 90 and 760 - 9 = 751.
  expect(tour.store.getState()).toMatchObject({ step: 2, rect: { x: 90, y: 751 } });
  // Three calls lead from step 2 to the last step, 5, and the fourth finishes the tour.
  for (let left = 0; left < 4; left += 1) next();
  // Finishing doesn't wait for its writes to storage, so let them settle.
  await pass(0);
  expect(step()).toBeNull();
  expect(await getStoredItem(tourKey('ana'))).toBe('1');
  expect(await onboardingComplete()).toBe(true);
});

test('if the passenger leaves the home before the tour starts, it starts on the next visit', async () => {
  const { step, visit, beginOnce } = startTour();
  await beginOnce('ana');
  // Shorter than the delay, so the start is still pending when the passenger leaves.
  await pass(300);
  visit('wallet');
  await pass(1000);
  expect(step()).toBeNull();

  visit('index');
  await beginOnce('ana');
  await pass(500);
  expect(step()).toBe(0);
});

test('a tour that is closed before it starts doesn’t count as seen', async () => {
  const { step, beginOnce, finish } = startTour();
  await beginOnce('ana');
  finish();
  await pass(1000);
  expect(step()).toBeNull();
  expect(await getStoredItem(tourKey('ana'))).toBeNull();
  // Closing a pending tour also forgets the attempt; otherwise this second call would return at
  // once.
  await beginOnce('ana');
  await pass(1000);
  expect(step()).toBe(0);
});

test('a replay cancels the automatic start', async () => {
  const { step, beginOnce, replay, next } = startTour();
  await beginOnce('ana');
  replay();
  next();
  await pass(1000);
  // If the automatic start were still waiting, it would have gone back to step 0 after 500 ms.
  expect(step()).toBe(1);
});

test('a tour that was seen starts again only on request', async () => {
  await setStoredItem(tourKey('ana'), '1');
  const { step, beginOnce, replay } = startTour();
  await beginOnce('ana');
  // This isn't the current user, so the call ends before it reads the storage.
  await beginOnce('another');
  await pass(1000);
  expect(step()).toBeNull();
  replay();
  expect(step()).toBe(0);
});

test('leaving the page in the middle of a step removes the highlight', async () => {
  const { tour, visit, replay } = startTour();
  replay();
  await pass(1000);
  visit('profile');
  await pass(1000);
  // The first step belongs to the home, so on the profile its target isn't measured. The step
  // itself stays open.
  expect(tour.store.getState()).toEqual({ step: 0, rect: null });
});
