import { arrival, inputs, unit } from '../state/fixtures';
import { homeState } from '../state/homeState';
import { arrivalRows } from './arrivalRows';

const OTHER = { direction: 'VUELTA', targetZoneId: 'zona-centro' } as const;

test('the list begins with who is here first, and knows who has gone by', () => {
  const units = [
    unit('gone', 700),
    unit('far', -1800),
    unit('back', -300, OTHER),
    unit('near', -400),
  ];
  const rows = [
    arrival('gone', null),
    arrival('far', 9),
    arrival('back', null),
    arrival('near', 2),
  ];
  const listed = arrivalRows(homeState(inputs(units, rows)));
  expect(listed.map(({ id, hasPassed }) => [id, hasPassed])).toEqual([
    ['near', false],
    ['far', false],
    ['gone', true],
    ['back', false],
  ]);
});
