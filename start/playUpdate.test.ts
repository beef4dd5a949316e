/*
 * Tests the update prompt at two levels: promptFor gets answers directly, while checkForUpdate
 * also goes through the service, the clock and the stored postponement. Before each test the
 * installed build is set to 40. The default answer offers 41 with a minimum of 39, so a test names
 * only what differs.
 */
import { appInfoControls } from '@/device/app-info/index.simulated';
import { serviceInTests } from '@/testing/serviceInTests';

import { type AppUpdateInfo, checkForUpdate, promptFor, putOffUpdate } from './playUpdate';

const PATH = '/app-update';
/**
 * Must equal PUT_OFF_MS, which the module doesn't export.
 */
const DAY = 86_400_000;

const service = serviceInTests();

beforeEach(() => {
  appInfoControls.set({ buildNumber: 40 });
});
afterEach(() => jest.restoreAllMocks());

const answer = (android: object) => ({
  ok: true,
  android: { packageName: 've.kelto.app', latestBuild: 41, minimumBuild: 39, ...android },
});

const serviceAnswers = (android: object) => {
  service.faults.clear();
  service.faults.always(PATH, { status: 200, body: JSON.stringify(answer(android)) });
};

/**
 * Without an argument, each call gets a fresh signal that is never aborted.
 */
const check = (cancel = new AbortController().signal) => checkForUpdate(cancel);

test.each<[object, boolean | null]>([
  [{}, false],
  [{ latestBuild: 42, minimumBuild: 41 }, true],
  [{ minimumBuild: 0, forceUpdate: true }, true],
  [{ minimumBuild: 0, forceUpdate: 'true' }, false],
  [{ latestBuild: '41' }, false],
  [{ latestBuild: 40, forceUpdate: true }, null],
  [{ latestBuild: 44, minimumBuild: 45 }, null],
  [{ latestBuild: 41.5 }, null],
  [{ latestBuild: 'new' }, null],
  [{ latestBuild: -41 }, null],
  [{ packageName: 've.other.app' }, null],
])('with the answer %j, the update from build 40 is required: %j', (android, required) => {
  // '41' becomes 41, but 41.5, 'new' and -41 become 0, which isn't newer than 40 and gives null.
  const prompt = promptFor(answer(android) as AppUpdateInfo, 40);
  expect(prompt && prompt.required).toBe(required);
});

test('a message of the service is cut to 240 characters', () => {
  // The space must go before the cut: the other order would leave 239 letters.
  const info = answer({ message: ` ${'m'.repeat(300)}` }) as AppUpdateInfo;
  expect(promptFor(info, 40)?.message).toBe('m'.repeat(240));
});

test('an update that was put off comes back after a day, a newer or required one at once', async () => {
  serviceAnswers({});
  const start = Date.now();
  const now = jest.spyOn(Date, 'now').mockReturnValue(start);
  expect(await check()).toMatchObject({ latestBuild: 41, installedBuild: 40 });
  await putOffUpdate(41);

  now.mockReturnValue(start + DAY - 1);
  expect(await check()).toBeNull();
  // The postponement is stored per build, so the one for 41 doesn't cover 42.
  serviceAnswers({ latestBuild: 42 });
  expect(await check()).toMatchObject({ latestBuild: 42 });
  // The minimum 41 is above the installed 40, and a required prompt is returned before the
  // postponement is read.
  serviceAnswers({ minimumBuild: 41 });
  expect(await check()).toMatchObject({ required: true });

  serviceAnswers({});
  // The age must be below a day, so at exactly one day the prompt is back.
  now.mockReturnValue(start + DAY);
  expect(await check()).toMatchObject({ latestBuild: 41 });
});

test('an app without a build number doesn’t look for updates', async () => {
  const fetched = jest.spyOn(globalThis, 'fetch');
  // Number(null) is 0, which counts as no build, so the check ends before the request.
  appInfoControls.set({ buildNumber: null });
  expect(await check()).toBeNull();
  expect(fetched).not.toHaveBeenCalled();
});

test('the check is aborted after a time limit, or when it is no longer wanted', async () => {
  jest.useFakeTimers();
  jest.spyOn(globalThis, 'fetch').mockImplementation(
    (_url, options) =>
      new Promise((_resolve, reject) => {
        options?.signal?.addEventListener('abort', () => reject(new Error('aborted')));
      }),
  );
  const cancel = new AbortController();
  // Expect the rejection before causing it, or it would have no handler when it happens.
  const unwanted = expect(check(cancel.signal)).rejects.toThrow('aborted');
  cancel.abort();
  await unwanted;

  const late = expect(check()).rejects.toThrow('aborted');
  await jest.advanceTimersByTimeAsync(8_000);
  await late;
  jest.useRealTimers();
});
