import { citiesForState, VENEZUELA_STATES } from '@/domain/venezuelanPlaces';

import { matchingBanks, matchingPlaces } from './pickerSearch';

test('places are found without accents, in capitals and with blanks around', () => {
  expect(matchingPlaces(VENEZUELA_STATES, 'merida')).toEqual(['Mérida']);
  expect(matchingPlaces(citiesForState('Distrito Capital'), ' CARACAS ')).toContain('Caracas');
});

test.each([
  ['bdv', ['0102']],
  ['0191', ['0191']],
  ['credito', ['0104', '0191']],
  ['ninguno', []],
])('banks for "%s"', (search, codes) => {
  expect(matchingBanks(search).map(({ code }) => code)).toEqual(codes);
});
