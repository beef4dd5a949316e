/** Colours for a trayecto's cards, lines and markers, based on the one that the service sends. */

const FALLBACK = '#0DB7B7';

export function routeColor(value: unknown): string {
  const text = String(value || '').trim();
  if (/^#[\da-f]{6}$/i.test(text)) return text.toUpperCase();
  if (/^#[\da-f]{3}$/i.test(text)) return text.replace(/[\da-f]/gi, '$&$&').toUpperCase();
  return FALLBACK;
}

/** The colour with an opacity of two hexadecimal digits. */
export const routeTint = (value: unknown, alpha = '14') => routeColor(value) + alpha;

/** The colour laid over white at a weight from 0 to 1. */
export function routeSolidTint(value: unknown, weight = 0.1): string {
  const share = Math.min(1, Math.max(0, weight));
  const mixed = channels(value).map((channel) =>
    Math.round(255 + (channel - 255) * share)
      .toString(16)
      .padStart(2, '0'),
  );
  return `#${mixed.join('')}`.toUpperCase();
}

/** The text colour that is readable on the trayecto's colour. */
export function routeTextColor(value: unknown): string {
  const [red, green, blue] = channels(value);
  return (299 * red + 587 * green + 114 * blue) / 1000 > 155 ? '#082A52' : '#FFFFFF';
}

function channels(value: unknown): [number, number, number] {
  const color = Number.parseInt(routeColor(value).slice(1), 16);
  return [color >> 16, (color >> 8) & 255, color & 255];
}
