import { noCompatibleUnit } from './automaticSearch';

test.each([
  [{ available: false, code: 'no_live_units' }, true],
  [{ code: 'NO_COMPATIBLE_UNIT' }, true],
  [{ available: false }, true],
  [{ available: false, message: 'Ahora no hay vehículos cerca.' }, true],
  [{ available: false, message: 'No se encontró una unidad.' }, true],
  [{ available: false, message: 'No hay conexión.' }, false],
  [{ available: false, code: 'DETOUR_LIMIT' }, false],
  [{ available: false, coverageAvailable: false, code: 'NO_LIVE_UNITS' }, false],
  [{ available: true, code: 'NO_LIVE_UNITS' }, false],
  [{ message: 'No hay unidades' }, false],
  [null, false],
])('the answer %j only means that no vehicle fits yet: %s', (answer, expected) => {
  expect(noCompatibleUnit(answer)).toBe(expected);
});
