import { pointParam } from './routeParams';

test.each([
  ['9.75', ' -63.17 ', { latitude: 9.75, longitude: -63.17 }],
  [['9.75', '1'], '-63.17', { latitude: 9.75, longitude: -63.17 }],
  ['0', '0', { latitude: 0, longitude: 0 }],
  ['', '', null],
  [' ', '-63.17', null],
  [[], undefined, null],
  ['91', '0', null],
  ['NaN', '0', null],
])('a screen opened at %j, %j shows %j', (lat, lng, expected) => {
  expect(pointParam(lat, lng)).toEqual(expected);
});
