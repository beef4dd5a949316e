import { routeColor, routeSolidTint, routeTextColor } from './routeColors';

test.each([
  [routeColor(' #0db7b7 '), '#0DB7B7'],
  [routeColor('#abc'), '#AABBCC'],
  [routeColor('#0DB7B7FF'), '#0DB7B7'],
  [routeColor('red'), '#0DB7B7'],
  [routeColor(null), '#0DB7B7'],
  [routeSolidTint('#0DB7B7'), '#E7F8F8'],
  [routeSolidTint('#0DB7B7', 0.34), '#ADE7E7'],
  [routeSolidTint('#FF0000', 0.5), '#FF8080'],
  [routeSolidTint('#FF0000', 3), '#FF0000'],
  [routeSolidTint('#FF0000', -1), '#FFFFFF'],
  [routeTextColor('#0DB7B7'), '#FFFFFF'],
  [routeTextColor('#B6F000'), '#082A52'],
  [routeTextColor('#9B9B9B'), '#FFFFFF'],
])('the calculated colour %s equals %s', (color, expected) => {
  expect(color).toBe(expected);
});
