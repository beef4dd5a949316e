import type { Comfort, Ms } from './values';

/**
 * A search for any vehicle of a trayecto. The home screen continues it after the screen of the
 * automatic request.
 */
export interface AutomaticSearchState {
  routeId: string;
  routeName: string;
  directions: string; // JSON of the directions that the passenger can choose from
  targetZoneId: string;
  seats: number;
  comfort: Comfort | 'ANY';
  payment: string; // '' while no way to pay is chosen
  demoRunId: string; // '' outside a trial run
  excludeUnitId: string; // '' when no vehicle is left out
  expiresAt: Ms;
}

/** What the screen of the automatic request needs to go on with the same search. */
export const automaticSearchParams = ({ expiresAt: _ends, ...search }: AutomaticSearchState) => ({
  ...search,
  seats: String(search.seats),
  payment: search.payment || '',
});

const NO_UNIT_CODES = [
  'NO_LIVE_UNITS',
  'WAITING_COMPATIBLE_UNIT',
  'NO_COMPATIBLE_UNIT',
  'NO_COMPATIBLE_UNITS',
  'NO_COMPATIBLE_KELTO',
  'NO_AVAILABLE_UNITS',
];
const NO_UNIT_WORDS =
  /no (hay|encontramos|se encontr[oó]|existen) (un[ao]?s? )?(kelto|veh[ií]culos?|unidad(es)?)\b/i;

/**
 * Whether a quote, or the failure to get one, only says that no vehicle fits yet: waiting may help.
 */
export function noCompatibleUnit(answer: unknown): boolean {
  if (answer === null || typeof answer !== 'object') return false;
  const { available, coverageAvailable, availabilityStatus, code, message } = answer as Partial<
    Record<string, unknown>
  >;
  if (available === true || coverageAvailable === false) return false;
  const codes = [availabilityStatus, code]
    .filter(Boolean)
    .map((each) => String(each).toUpperCase());
  if (codes.some((each) => NO_UNIT_CODES.includes(each))) return true;
  if (available !== false || codes.length > 0) return false;
  return !message || NO_UNIT_WORDS.test(String(message));
}
