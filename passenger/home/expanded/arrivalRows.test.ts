import type { RideRequest } from '@/domain/rides';

import { arrival, inputs, unit } from '../state/fixtures';
import { homeState } from '../state/homeState';
import { arrivalRows } from './arrivalRows';

const OTHER = { direction: 'VUELTA', targetZoneId: 'zona-centro' } as const;

test('the list begins with the first vehicle to arrive, and marks those that have passed', () => {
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

test('the vehicle that picks up the passenger keeps its minutes, even if it takes nobody else', () => {
  const units = [unit('other', -400), unit('own', -300)];
  const rows = [arrival('other', 3), arrival('own', 2, { canReceive: false })];
  const { answers, ...rest } = inputs(units, rows);
  const ride = { id: 'viaje', status: 'MATCHED', matchedJourney: { unit: { id: 'own' } } };
  const home = homeState({ ...rest, answers: { ...answers, ride: ride as RideRequest } });
  expect(arrivalRows(home)[0]).toMatchObject({ id: 'own', canReceive: true, etaMinutes: 2 });
});
