import { displayedNumber, identifiedRows, objectRows } from './rows';

test.each([
  [' 12.50 ', 12.5],
  [7, 7],
  ['1,5', null],
  ['0x10', null],
  ['  ', null],
  [true, null],
  [null, null],
  [[3], null],
  [Infinity, null],
])('%j is shown as %s', (value, expected) => {
  expect(displayedNumber(value)).toBe(expected);
});

test('objectRows keeps only records, and identifiedRows only those with an id', () => {
  const rows = [null, ['a'], 3, { id: 7 }, { id: '  ' }, { id: ' a ' }];
  expect(objectRows(rows)).toHaveLength(3);
  expect(identifiedRows(rows)).toEqual([{ id: ' a ' }]);
  expect(objectRows({ id: 'a' })).toEqual([]);
});
