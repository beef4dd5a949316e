import { DAY_MS } from '@/domain/venezuelaTime';
import { alongRoute } from '@/testing/workingUnit';

import { type Draft, draftFor, draftToday } from './draft';
import { firstWishes, type Place, type Wishes } from './wishes';

// A Monday at noon in Venezuela.
const NOW = Date.parse('2026-03-02T16:00:00Z');
const NOWHERE: Place = { lat: '', lng: '', label: '' };

const place = (meters: number): Place => {
  const { lat, lng } = alongRoute(meters);
  return { lat: String(lat), lng: String(lng), label: 'Casa' };
};
const [origin, destination] = [place(2500), place(5000)];

/** A daily series from Friday on, unless `changes` says otherwise. */
const drafted = (changes: Partial<Wishes> = {}, isBooked = false): Draft => ({
  wishes: {
    ...firstWishes(NOW),
    origin,
    destination,
    date: '2026-03-06',
    time: '17:00',
    frequency: 'DAILY',
    ...changes,
  },
  day: '2026-03-02',
  isBooked,
  unsettled: null,
});

const SERIES = { date: '2026-03-06', time: '17:00', frequency: 'DAILY' };
const FRESH = { date: '2026-03-04', time: '06:30', frequency: 'ONCE' };

test.each([
  ['the same trip keeps the series', { origin, destination }, false, SERIES],
  ['a start 50 m away keeps it', { origin: place(2550), destination }, false, SERIES],
  ['a start 100 m away starts over', { origin: place(2600), destination }, false, FRESH],
  ['another destination starts over', { origin, destination: place(4500) }, false, FRESH],
  ['the way back starts over', { origin: destination, destination: origin }, false, FRESH],
  ['an empty trip starts over', { origin: NOWHERE, destination: NOWHERE }, false, FRESH],
  ['a place from the map keeps it', { origin, destination: place(4500) }, true, SERIES],
])('the day after a series was entered, %s', (_, trip, isFromMap, expected) => {
  const { wishes } = draftFor(trip, isFromMap, drafted(), NOW + DAY_MS);
  expect(wishes).toMatchObject({ ...trip, ...expected });
});

const ONCE_TOMORROW = { ...SERIES, date: '2026-03-04', frequency: 'ONCE' };

test.each([
  ['an entered series keeps its date', drafted(), 1, SERIES],
  ['a series whose first day has passed starts tomorrow', drafted(), 5, { date: '2026-03-08' }],
  ['a booked series stays on its day', drafted({}, true), 0, SERIES],
  ['a booked series is a single ride the next day', drafted({}, true), 1, ONCE_TOMORROW],
  [
    'a date without a trip moves to tomorrow',
    drafted({ origin: NOWHERE }),
    1,
    { date: '2026-03-04' },
  ],
])('%s', (_, draft, days, expected) => {
  expect(draftToday(draft, NOW + days * DAY_MS).wishes).toMatchObject(expected);
});

test('a booking without an answer is remembered, whichever trip comes next', () => {
  const unsettled = { booking: {} as never, key: 'first' };
  const next = { origin, destination: place(4500) };
  expect(draftFor(next, false, { ...drafted(), unsettled }, NOW).unsettled).toBe(unsettled);
});
