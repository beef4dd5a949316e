/**
 * Turns the service's messages into texts for users. Codes, status lines and programming errors
 * never reach a screen, and the service's internal terms are replaced by the words that users know.
 */

const VOCABULARY: [RegExp, string][] = [
  [/\bCorredor Maestro\b/g, 'Trayecto autorizado'],
  [/\bcorredor maestro\b/gi, 'trayecto autorizado'],
  [/\bCORREDORES\b/g, 'TRAYECTOS'],
  [/\bCORREDOR\b/g, 'TRAYECTO'],
  [/\bCorredores\b/g, 'Trayectos'],
  [/\bCorredor\b/g, 'Trayecto'],
  [/\bcorredores\b/g, 'trayectos'],
  [/\bcorredor\b/g, 'trayecto'],
  [/\bETA no disponible\b/gi, 'Llegada sin estimar'],
  [/\bETA por confirmar\b/gi, 'Llegada por confirmar'],
];

const ERROR_VOCABULARY: [RegExp, string][] = [
  [/\b(la API|el backend|el servidor de KELTO)\b/gi, 'KELTO'],
  [/\b(La API|El backend|El servidor)\b/g, 'KELTO'],
  [/\bmatching\b/gi, 'búsqueda de vehículos compatibles'],
];

const KNOWN_CODES: Record<string, string> = {
  ROUTE_NOT_OPERATIONAL: 'Este trayecto todavía no está disponible.',
  INSUFFICIENT_BALANCE: 'No tienes saldo suficiente.',
};

const STATUS_LINE = /^HTTP\s+\d{3}$/i;
const ERROR_CODE = /^[a-z][a-z0-9]*(_[a-z0-9]+)+$/i;
const PROGRAM_ERROR =
  /\b(TypeError|ReferenceError|SyntaxError|ECONNREFUSED|ENOTFOUND|stack trace)\b|\bPrismaClient/i;

export function naturalSystemText(text: string): string {
  return rewrite(text, VOCABULARY);
}

export function naturalErrorText(raw: unknown, status = 0): string {
  const text = String(raw ?? '').trim();
  if (!text) return 'No pudimos completar la operación. Intenta nuevamente.';

  const known = KNOWN_CODES[text.toUpperCase()];
  if (known) return known;

  if (STATUS_LINE.test(text) || ERROR_CODE.test(text) || PROGRAM_ERROR.test(text)) {
    return status === 429
      ? 'Espera unos segundos e inténtalo nuevamente.'
      : 'No pudimos completar la operación. Intenta nuevamente o contacta a soporte KELTO.';
  }
  return rewrite(naturalSystemText(text), ERROR_VOCABULARY);
}

function rewrite(text: string, replacements: [RegExp, string][]): string {
  return replacements.reduce(
    (result, [find, replacement]) => result.replace(find, replacement),
    text,
  );
}
