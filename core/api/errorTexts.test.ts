import { naturalErrorText } from './errorTexts';

const GENERAL = 'No pudimos completar la operación. Intenta nuevamente o contacta a soporte KELTO.';

test.each([
  ['route_not_operational', 500, 'Este trayecto todavía no está disponible.'],
  ['UNIT_NOT_FOUND', 404, GENERAL],
  ['E_1', 400, GENERAL],
  ['UNIT_NOT_FOUND', 429, 'Espera unos segundos e inténtalo nuevamente.'],
  ['HTTP 500', 500, GENERAL],
  ['HTTP 500: fallo', 500, 'HTTP 500: fallo'],
  ['Invalid call: PrismaClientKnownRequestError', 500, GENERAL],
  ['El Corredor Maestro no está activo', 409, 'El Trayecto autorizado no está activo'],
  ['CORREDOR MAESTRO', 409, 'trayecto autorizado'],
  ['Error en la API', 500, 'Error en KELTO'],
  ['El servidor no responde', 500, 'KELTO no responde'],
  ['el servidor no responde', 500, 'el servidor no responde'],
  ['Sin matching disponible', 409, 'Sin búsqueda de vehículos compatibles disponible'],
  ['   ', 500, 'No pudimos completar la operación. Intenta nuevamente.'],
  [undefined, 500, 'No pudimos completar la operación. Intenta nuevamente.'],
  [
    'Tu sesión venció. Inicia sesión nuevamente.',
    401,
    'Tu sesión venció. Inicia sesión nuevamente.',
  ],
])('%s (%i) reads as: %s', (raw, status, expected) => {
  expect(naturalErrorText(raw, status)).toBe(expected);
});
