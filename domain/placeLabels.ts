/**
 * Place texts come from geocoders, old records and screen parameters, and carry noise that nobody
 * reads: plus codes, record ids, bare coordinates, one name twice. These rules leave what a
 * passenger would say.
 */

const PLUS_CODE = /\b[23456789CFGHJMPQRVWX]{2,8}\+[23456789CFGHJMPQRVWX]{2,7}\b/gi;
const UUID = /^[\da-f]{8}-[\da-f]{4}-[\da-f]{4}-[\da-f]{4}-[\da-f]{12}$/i;
const ID_LIKE = /^(?=.*\d)(?=.*[a-z])[\w-]{4,}$/i;
const SELF_LOCATION = /^(tu )?ubicaci[oó]n actual$/i;
const BARE_NUMBER = /^[+-]?\d+(\.\d+)?$/;
const PLACE_ID = /^chij[\w-]+$/i;
const LEADING_PUNCTUATION = /^[\s;·:–—-]+/;

export function humanPlaceLabel(text: unknown, fallback = ''): string {
  const parts = asText(text)
    .replace(PLUS_CODE, '')
    .split(',')
    .map((part) => part.trim().replace(LEADING_PUNCTUATION, ''))
    .map(withoutLeadingId)
    .filter(
      (part) => part && ![SELF_LOCATION, BARE_NUMBER, PLACE_ID].some((noise) => noise.test(part)),
    );

  return (
    [...new Set(parts)]
      .filter((part, index, all) => part.toLowerCase() !== all[index - 1]?.toLowerCase())
      .join(', ') || fallback
  );
}

/** What the app calls a place if it couldn't look up the name in time. */
const UNNAMED =
  /^(última ubicación disponible|punto de recogida|(punto|destino) seleccionado|destino)$/i;

/** Whether the text names a place. "Tu ubicación actual" doesn't: it says nothing later. */
export const isPlaceName = (text: string) =>
  humanPlaceLabel(text) !== '' && !UNNAMED.test(text.trim());

function withoutLeadingId(part: string): string {
  const [first = '', ...rest] = part.split(/\s+/);
  return ID_LIKE.test(first) || UUID.test(first) ? rest.join(' ') : part;
}

/**
 * Whether the text says so little that the place has to be looked up on the map before it is shown.
 */
export function needsPlaceResolution(text: unknown): boolean {
  if (typeof text !== 'string') return true;
  const label = text.trim();
  return (
    !humanPlaceLabel(label) ||
    label.search(PLUS_CODE) >= 0 ||
    label.split(',').some((part) => ID_LIKE.test(part.trim().split(/\s+/)[0] ?? ''))
  );
}

export interface ReverseGeocodeResult {
  formattedAddress: string;
  types: string[];
}

const SCORES: [number, string[]][] = [
  [5, ['street_address', 'premise', 'subpremise', 'establishment', 'point_of_interest']],
  [4, ['route', 'intersection']],
  [3, ['neighborhood', 'sublocality', 'sublocality_level_1']],
  [1, ['locality']],
];

/** The most telling label of a geocoder's answer: a street says more than its town. */
export function bestReverseLabel(results: unknown, fallback = ''): string {
  const candidates = (Array.isArray(results) ? results : [])
    .map((item: Partial<ReverseGeocodeResult> | null) => {
      const types = Array.isArray(item?.types) ? item.types : [];
      const isNoisy = types.includes('plus_code') || needsPlaceResolution(item?.formattedAddress);
      const score =
        SCORES.find(([, kinds]) => kinds.some((kind) => types.includes(kind)))?.[0] ?? 2;
      return {
        label: humanPlaceLabel(item?.formattedAddress),
        score: isNoisy ? score - 10 : score,
      };
    })
    .filter(({ label }) => label)
    .sort((a, b) => b.score - a.score);

  const clean = candidates.find(({ score }) => score > 0);
  return clean?.label || humanPlaceLabel(fallback) || candidates[0]?.label || fallback;
}

const asText = (value: unknown) => (typeof value === 'string' ? value : '');
