/*
 * Runs `startDay` with fake services that write their calls, except for `wait`, into one log, and
 * compares this log with the expected order. By default the plan is complete and the steps
 * succeed; the cases take something out of the plan, name steps that fail or change the answer to
 * `ask`. The expected logs are put together from shared pieces: the checks, the steps that ran,
 * and the steps that take them back.
 */
import { ApiError } from '@/core/api/errors';
import { TrackingRefused } from '@/core/location/driverTracking';
import type { DriverUnit } from '@/domain/units';

import { type DayPlan, startDay, type StartServices } from './startDay';

const PLAN = {
  unit: { id: 'unit-1', capacity: 12, hasAirConditioning: true },
  trayecto: { id: 'route-1' },
  direction: { id: 'zone-1', name: 'Centro', remote: true },
  hasPhoto: true,
  isTrayectoOpen: true,
} as DayPlan;

/**
 * These two errors lead to different ways back. After a refusal the step counts as not begun, so
 * it isn't undone. After a lost answer it may have taken effect, so it is.
 */
const REFUSED = new ApiError(409, 'No se puede.');
const NO_ANSWER = new ApiError(408, 'La conexión tardó demasiado.');
const TOLD = 'tell No pudimos iniciar la jornada';

/** Logs what it is asked to do. `failing` has the steps that fail, with their errors. */
function servicesWith(failing: Partial<Record<keyof StartServices, Error>> = {}, air = 'air') {
  const log: string[] = [];
  const step =
    (name: keyof StartServices, answer: unknown = undefined) =>
    async (...input: unknown[]) => {
      // Leaves out objects such as the fix, the zone and the dialog, so `startUnit` is logged as
      // `startUnit unit-1 route-1`.
      const words = input.filter((each) => typeof each !== 'object');
      // Logged before the error is thrown, so a failing step is in the log too.
      log.push([name, ...words].join(' '));
      if (failing[name]) throw failing[name];
      return answer;
    };
  const services = {
    show: (section) => void log.push(`show ${section}`),
    tell: async ({ title }) => void log.push(`tell ${title}`),
    ask: step('ask', air),
    chooseDirection: step('chooseDirection'),
    ensureAlerts: step('ensureAlerts', true),
    setBusy: (busy) => void log.push(busy ? 'busy' : 'free'),
    prepareTracking: step('prepareTracking'),
    currentFix: step('currentFix', { latitude: 9.7, longitude: -63.1 }),
    startUnit: step('startUnit'),
    startJourney: step('startJourney'),
    startTracking: step('startTracking'),
    stopJourney: step('stopJourney'),
    stopUnit: step('stopUnit'),
    stopTracking: step('stopTracking'),
    announce: step('announce'),
    feel: (outcome) => void log.push(outcome),
    loadAccount: step('loadAccount'),
    // Resolves at once, so the repeated stops don't wait for their real pauses of 1 and 2 seconds.
    wait: async () => undefined,
    openSettings: step('openSettings'),
  } as StartServices;
  return { log, services };
}

/**
 * This `ask` is the question about air conditioning, which comes only for a unit that has it.
 */
const GATE = ['ensureAlerts', 'ask'];
const UNIT = ['busy', 'prepareTracking', 'currentFix', 'startUnit unit-1 route-1'];
/**
 * The 8 is what `offeredSeats` makes of the unit in `PLAN`, and true is the answer `air`.
 */
const JOURNEY = 'startJourney unit-1 8 true';
const TRACKING = 'startTracking unit-1';
/**
 * Expected after each failed start, since `takeBack` stops the tracking whether or not a unit or
 * journey has begun.
 */
const PHONE_BACK = ['stopTracking'];
const UNIT_BACK = ['stopUnit unit-1', ...PHONE_BACK];
/**
 * The way back runs in reverse: first the journey, then its unit, then the tracking.
 */
const ALL_BACK = ['stopJourney unit-1', ...UNIT_BACK];

/** The driver is told of the failure while the first step back (`first`) is still running. */
function failing(back: string[]) {
  // With only `stopTracking` to take back, this gives error, stopTracking, the message,
  // loadAccount, free.
  const [first = '', ...rest] = [...back, 'loadAccount'];
  return ['error', first, TOLD, ...rest, 'free'];
}

test('a unit goes online with its journey and its position', async () => {
  const { log, services } = servicesWith();
  await startDay(PLAN, services);
  expect(log).toEqual([
    ...GATE,
    ...UNIT,
    JOURNEY,
    TRACKING,
    'success',
    'announce Kelto activo Trayecto activo: hacia Centro.',
    'loadAccount',
    'free',
  ]);
});

// Each row has the step that fails, its error, the entries up to and including that step, and what
// is taken back. `UNIT.slice(0, 2)` ends with `prepareTracking`, the step that fails in the first
// row.
test.each<[string, keyof StartServices, Error, string[], string[]]>([
  [
    'a position that is not allowed',
    'prepareTracking',
    new Error('No'),
    UNIT.slice(0, 2),
    PHONE_BACK,
  ],
  ['no position', 'currentFix', new Error('No'), UNIT.slice(0, 3), PHONE_BACK],
  ['a refused unit', 'startUnit', REFUSED, UNIT, PHONE_BACK],
  ['a unit whose answer is lost', 'startUnit', NO_ANSWER, UNIT, UNIT_BACK],
  ['a refused journey', 'startJourney', REFUSED, [...UNIT, JOURNEY], UNIT_BACK],
  ['a journey whose answer is lost', 'startJourney', NO_ANSWER, [...UNIT, JOURNEY], ALL_BACK],
  ['no tracking', 'startTracking', new Error('No'), [...UNIT, JOURNEY, TRACKING], ALL_BACK],
])('%s leaves nothing half started', async (_case, step, failure, done, back) => {
  const { log, services } = servicesWith({ [step]: failure });
  await startDay(PLAN, services);
  expect(log).toEqual([...GATE, ...done, ...failing(back)]);
});

test('without a connection, it keeps trying to stop the unit', async () => {
  const { log, services } = servicesWith({
    startTracking: new Error('No'),
    stopJourney: NO_ANSWER,
    stopUnit: NO_ANSWER,
  });
  await startDay(PLAN, services);
  const tries = log.filter((entry) => entry === 'stopUnit unit-1');
  // Two pauses and a final 0 make three tries. `startDay` calls `stopJourney` only once and goes
  // on when it fails.
  expect(tries).toHaveLength(3);
  expect(log.slice(-3)).toEqual(['stopTracking', 'loadAccount', 'free']);
});

// These gaps are found before the alerts are checked, so the logs contain nothing from `GATE`.
test.each<[string, Partial<DayPlan>, string[]]>([
  ['no unit', { unit: null }, ['tell Sin unidad asignada']],
  ['no trayecto', { trayecto: null }, ['tell Trayecto autorizado requerido']],
  ['no photo', { hasPhoto: false }, ['show perfil', 'tell Foto de perfil requerida']],
  ['a closed trayecto', { isTrayectoOpen: false }, ['tell Sentidos no disponibles', 'show zonas']],
  ['no direction', { direction: null }, ['chooseDirection']],
])('with %s nothing is sent', async (_case, missing, expected) => {
  const { log, services } = servicesWith();
  await startDay({ ...PLAN, ...missing }, services);
  expect(log).toEqual(expected);
});

test('a driver who has refused the permission can open the phone’s settings', async () => {
  const refused = { prepareTracking: new TrackingRefused('Debes permitir la ubicación.') };
  const { log, services } = servicesWith(refused, 'settings');
  // Without air conditioning, the only question is the one about the settings. Otherwise the
  // answer `settings` would go to the question about air first, where it counts as a cancel.
  await startDay(
    { ...PLAN, unit: { ...PLAN.unit, hasAirConditioning: false } as DriverUnit },
    services,
  );
  // The settings open only after the way back has ended, which is why `loadAccount` comes before
  // them.
  expect(log.slice(-4)).toEqual(['ask', 'loadAccount', 'openSettings', 'free']);
});

test('a driver who cancels at the last question stays offline', async () => {
  const { log, services } = servicesWith({}, 'cancel');
  await startDay(PLAN, services);
  // The cancel comes before `setBusy`, so neither busy nor free is logged.
  expect(log).toEqual(GATE);
});
