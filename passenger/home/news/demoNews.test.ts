import { hapticsControls } from '@/device/haptics/index.simulated';
import type { AutomaticSearchState } from '@/domain/automaticSearch';
import type { DemoSession, RideRequest } from '@/domain/rides';

import { FIRST_CHOICES } from '../state/choices';
import { inputs, NOW, ROUTE, unit } from '../state/fixtures';
import { type HomeInputs, homeState } from '../state/homeState';
import { createDemoAlert } from './demoAlert';
import { hasFoundDemoUnit } from './demoSearch';

const ZONE = 'demo:published:ida';
const [out, back] = ROUTE.directions;
const route = {
  ...ROUTE,
  directions: [
    { ...out, targetZoneId: ZONE },
    { ...back, targetZoneId: 'demo:published:vuelta' },
  ],
};
type Fields = Parameters<typeof unit>[2];
const demoUnit = (number: number, meters: number, fields: Fields = {}) =>
  unit(`demo-kelto-${number}`, meters, { targetZoneId: ZONE, ...fields });

/** The home in a trial run with these vehicles, driving at 8 m/s. */
function home(fleet: ReturnType<typeof unit>[], changes: Partial<HomeInputs> = {}, runId = 'run') {
  const session = { runId, scope: 'INDIVIDUAL', route, direction: 'BOTH', fleet } as unknown;
  const { answers, ...rest } = changes;
  const demo = { session: session as DemoSession };
  return homeState(inputs([], [], { ...rest, answers: { demo, ...answers } as never }));
}

beforeEach(() => jest.useFakeTimers({ now: NOW }));
afterEach(() => jest.useRealTimers());

test('in a trial run, the alert finds the first suitable vehicle, and ends when its time is up', () => {
  const alert = createDemoAlert();
  const after = (...seen: Parameters<typeof home>) => {
    alert.look(home(...seen), 'ana');
    return alert.store.getState();
  };
  const tooSmall = demoUnit(2, -300, { seatsAvailable: 1 });
  alert.start(home([tooSmall]), 'ana', { seats: 2, comfort: 'ANY', minutes: 5 });
  expect(after([tooSmall])).toMatchObject({ foundId: '', message: '' });

  const both = [demoUnit(1, -1500), demoUnit(3, -900), demoUnit(4, 100)];
  expect(after(both, { isActive: false }).foundId).toBe('');
  expect(after(both)).toMatchObject({
    foundId: 'demo-kelto-3',
    message: 'DEMO-KELTO-3 disponible en tu sentido. 3 puestos libres.',
  });
  after(both);
  expect(hapticsControls.felt()).toEqual(['vibrate 0 140']);
  expect(after([tooSmall])).toMatchObject({ foundId: '', message: '' });

  expect(after([], { now: NOW + 299_000 }).alert).not.toBeNull();
  expect(after([], { now: NOW + 300_000 })).toMatchObject({
    alert: null,
    message: 'Terminó el aviso del próximo KELTO. Puedes activarlo nuevamente.',
  });
});

test.each<[string, Partial<HomeInputs>, string]>([
  ['another run', {}, 'otro'],
  [
    'another direction',
    { choices: { ...FIRST_CHOICES, demoDirection: { runId: 'run', direction: 'VUELTA' } } },
    'run',
  ],
  ['a ride', { answers: { ride: { id: 'v', status: 'MATCHED' } as RideRequest } as never }, 'run'],
])('the alert ends without a message when there is %s', (_, changes, runId) => {
  const alert = createDemoAlert();
  alert.start(home([]), 'ana', { seats: 1, comfort: 'ANY', minutes: 5 });
  alert.look(home([]), 'ana');
  expect(alert.store.getState().alert).not.toBeNull();
  alert.look(home([], changes, runId), 'ana');
  expect(alert.store.getState()).toEqual({ alert: null, foundId: '', message: '' });
});

const search = {
  routeId: ROUTE.id,
  targetZoneId: 'ida',
  seats: 2,
  comfort: 'AIR',
  demoRunId: 'run',
  excludeUnitId: 'demo-kelto-2',
} as AutomaticSearchState;
const seenAgo = (ms: number) => ({ lastSeenAt: new Date(NOW - ms).toISOString() });

test.each([
  ['one that comes', demoUnit(1, -500), true],
  ['one that has gone by', demoUnit(1, 500), false],
  ['the one that is left out', demoUnit(2, -500), false],
  ['one without the seats', demoUnit(1, -500, { seatsAvailable: 1 }), false],
  ['one without air', demoUnit(1, -500, { comfort: 'NO_AIR' }), false],
  ['one of the other direction', demoUnit(1, -500, { direction: 'VUELTA' }), false],
  ['one last seen 45 s ago', demoUnit(1, -500, seenAgo(45_000)), true],
  ['one last seen 46 s ago', demoUnit(1, -500, seenAgo(46_000)), false],
  ['a real one', unit('a', -500, { targetZoneId: ZONE }), false],
])('a search in a trial run only finds a suitable vehicle: %s', (_, found, isFound) => {
  expect(hasFoundDemoUnit(home([found]), search)).toBe(isFound);
  expect(hasFoundDemoUnit(home([found], {}, 'otro'), search)).toBe(false);
});
