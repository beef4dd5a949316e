import { citiesForState, inferVenezuelanState, isCityInState } from './venezuelanPlaces';

test.each([
  [' SAN FELIX ', 'Bolívar'],
  ['Caracas', 'Distrito Capital'],
  ['Santa Bárbara', 'Monagas'],
  ['Ciudad Bolivia', 'Barinas'],
  ['Lagunillas', ''],
  ['Bol', ''],
  ['', ''],
])('"%s" is in the state "%s"', (city, state) => {
  expect(inferVenezuelanState(city)).toBe(state);
});

test('the cities of a state are in Spanish alphabetical order', () => {
  expect(citiesForState('Mérida').slice(0, 3)).toEqual(['Bailadores', 'Ejido', 'El Vigía']);
  expect(citiesForState('constructor')).toEqual([]);
  expect(isCityInState('Zulia', 'LAGUNILLAS')).toBe(true);
  expect(isCityInState('Zulia', 'Maracay')).toBe(false);
});
