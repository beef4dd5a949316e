import type { ActivityEntry } from '@/domain/money';

import {
  activityAmount,
  type ActivityFilter,
  filterActivity,
  firstOf,
  groupActivity,
  isPendingTrip,
} from './entries';

const entry = (fields: object) =>
  ({ kind: 'TRIP', id: '1', createdAt: '2026-05-02T12:00:00Z', ...fields }) as ActivityEntry;

test.each([
  [{ status: 'COMPLETED', paymentStatus: 'HELD' }, true],
  [{ status: 'completed', paymentStatus: 'HELD' }, false],
  [{ status: 'COMPLETED', paymentStatus: 'PAID' }, false],
  [{ kind: 'TRIP_EVENT', status: 'COMPLETED', paymentStatus: 'DUE' }, false],
])('an entry with %j still has to be paid: %s', (fields, isPending) => {
  expect(isPendingTrip(entry(fields))).toBe(isPending);
});

test('a payment in review counts as a trip when it belongs to one', () => {
  const alone = entry({ kind: 'PAYMENT_REVIEW', id: 'alone' });
  const ofRide = entry({ kind: 'PAYMENT_REVIEW', id: 'ride', requestId: 'r1' });
  const chosen = (filter: string) =>
    filterActivity([alone, ofRide], filter as ActivityFilter).map(({ id }) => id);
  expect(chosen('TRIPS')).toEqual(['ride']);
  expect(chosen('REVIEW')).toEqual(['alone', 'ride']);
  expect(chosen('OTHER')).toEqual(['alone', 'ride']);
});

test('entries are grouped by day in Venezuela, and a page may end within a day', () => {
  const groups = groupActivity([
    entry({ id: 'no date', createdAt: '' }),
    entry({ id: 'night', createdAt: '2026-05-02T02:30:00Z' }),
    entry({ id: 'a' }),
    entry({ id: 'b' }),
    entry({ id: 'unreadable', createdAt: 'ayer' }),
  ]);
  expect(groups.map(({ key, label, items }) => [key, label, items.map(({ id }) => id)])).toEqual([
    ['2026-05-02', '2 de mayo de 2026', ['a', 'b']],
    ['2026-05-01', '1 de mayo de 2026', ['night']],
    ['unknown', 'Fecha no disponible', ['no date', 'unreadable']],
  ]);
  expect(firstOf(groups, 1).map(({ items }) => items.length)).toEqual([1]);
  expect(firstOf(groups, 4).map(({ items }) => items.length)).toEqual([2, 1, 1]);
});

test.each([
  [
    { direction: 'CREDIT', amountUsd: 2.5 },
    { prefix: '+', credit: true, hasUsd: true },
  ],
  [
    { direction: 'DEBIT', amountUsd: '2.5' },
    { prefix: '−', debit: true, hasUsd: false },
  ],
  [
    { direction: 'CREDIT', status: 'REVIEW' },
    { prefix: '', credit: false, review: true },
  ],
  [
    { direction: 'HOLD', amountVes: -1 },
    { prefix: '', review: true, hasVes: false },
  ],
])('the amount of an entry with %j is shown with %j', (fields, reading) => {
  expect(activityAmount(entry(fields))).toMatchObject(reading);
});
