/** Red, green and blue from 0 to 255. */
export type Rgb = readonly [red: number, green: number, blue: number];

/** Parses a hexadecimal colour of 3, 6 or 8 digits without its opacity; null for anything else. */
export function hexRgb(value: string): Rgb | null {
  const digits = value.trim().replace('#', '');
  if (![3, 6, 8].includes(digits.length)) return null;
  const six = digits.length === 3 ? digits.replace(/./g, '$&$&') : digits.slice(0, 6);
  const color = Number.parseInt(six, 16);
  return Number.isNaN(color) ? null : [color >> 16, (color >> 8) & 255, color & 255];
}

export const isFunctional = (value: string) => /^rgba?\(/i.test(value);

/** The channels and the opacity of "rgb(…)" and "rgba(…)"; null when they can't be read. */
export function rgbaParts(value: string): { rgb: Rgb; alpha: number } | null {
  const [red, green, blue, alpha = 1] = (value.match(/\(([^)]*)\)/)?.[1] ?? '')
    .split(',')
    .map(Number);
  if (red === undefined || green === undefined || blue === undefined) return null;
  if ([red, green, blue, alpha].some(Number.isNaN)) return null;
  return { rgb: [red, green, blue], alpha: Math.min(1, Math.max(0, alpha)) };
}

export const isWhite = ([red, green, blue]: Rgb) => red === 255 && green === 255 && blue === 255;

/** How bright a colour looks, from 0 to 1. */
export function luminance([red, green, blue]: Rgb): number {
  const linear = (channel: number) => {
    const share = channel / 255;
    return share <= 0.03928 ? share / 12.92 : ((share + 0.055) / 1.055) ** 2.4;
  };
  return 0.2126 * linear(red) + 0.7152 * linear(green) + 0.0722 * linear(blue);
}
