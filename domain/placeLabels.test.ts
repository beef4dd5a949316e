import { bestReverseLabel, humanPlaceLabel, needsPlaceResolution } from './placeLabels';

test.each([
  ['76QX+4F Maturín, 9.7509', 'Maturín'],
  ['76QX+4F, 9.7509, -63.1766', 'Punto'],
  ['Calle Azcue, Centro, MATURÍN, Maturín', 'Calle Azcue, Centro, MATURÍN'],
  ['Centro, Calle Azcue, Centro', 'Centro, Calle Azcue'],
  ['U104 Terminal de La Cruz, K-101', 'Terminal de La Cruz'],
  ['B12 Las Cocuizas', 'B12 Las Cocuizas'],
  ['; – Avenida Bolívar', 'Avenida Bolívar'],
  ['ChIJ8-abc_1', 'Punto'],
  ['Tu ubicación actual', 'Punto'],
  [undefined, 'Punto'],
])('%s is shown as %s', (text, label) => {
  expect(humanPlaceLabel(text, 'Punto')).toBe(label);
});

test.each([
  ['Avenida Bolívar, Maturín', false],
  ['Avenida Bolívar, 76QX+4F', true],
  ['Centro, U104 La Cruz', true],
  ['  ', true],
  [7, true],
])('%s must be looked up on the map: %s', (text, expected) => {
  expect(needsPlaceResolution(text)).toBe(expected);
});

test('the label of the best type wins, and a clean fallback beats a noisy label', () => {
  const item = (formattedAddress: string, ...types: string[]) => ({ formattedAddress, types });
  expect(
    bestReverseLabel([
      item('Maturín', 'locality'),
      item('Monagas'),
      item('76QX+4F Calle 5', 'street_address'),
    ]),
  ).toBe('Monagas');
  expect(
    bestReverseLabel([
      item('Avenida Bolívar', 'route'),
      item('Plaza Piar', 'premise'),
      item('Mercado Viejo', 'establishment'),
    ]),
  ).toBe('Plaza Piar');
  const noisy = [item('76QX+4F Maturín', 'plus_code')];
  expect(bestReverseLabel(noisy, 'Punto seleccionado')).toBe('Punto seleccionado');
  expect(bestReverseLabel(noisy)).toBe('Maturín');
  expect(bestReverseLabel(null, 'Ubicación actual')).toBe('Ubicación actual');
});
