/*
 * Checks the picker's search against the real lists of places and banks, so a change to those
 * lists can change the results expected here.
 */
import { citiesForState, VENEZUELA_STATES } from '@/domain/venezuelanPlaces';

import { matchingBanks, matchingPlaces } from './pickerSearch';

test('places are found regardless of accents, capitals and surrounding spaces', () => {
  expect(matchingPlaces(VENEZUELA_STATES, 'merida')).toEqual(['Mérida']);
  expect(matchingPlaces(citiesForState('Distrito Capital'), ' CARACAS ')).toContain('Caracas');
});

// Covers an alias, a code, a word that several banks share and no match.
test.each([
  ['bdv', ['0102']],
  ['0191', ['0191']],
  ['credito', ['0104', '0191']],
  ['ninguno', []],
])('a search for "%s" finds the banks %j', (search, codes) => {
  expect(matchingBanks(search).map(({ code }) => code)).toEqual(codes);
});
