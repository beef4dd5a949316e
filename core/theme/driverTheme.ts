/*
 * Holds the colours of the driver's side and the rules that turn a light style into a dark one.
 * The tokens in `C` and the themed styles share one active mode, which starts as light and changes
 * through `setActiveThemeMode`. Styles are written with light colours; `toDark` maps each by its
 * entry's name, its property and its brightness.
 */
import { createActiveMode } from './activeMode';
import { hexRgb, isFunctional, isWhite, luminance, rgbaParts } from './colorMath';
import { type ColorProperty, createThemedStyles, createTokens } from './themedStyles';

export { fonts } from './themedStyles';

const activeMode = createActiveMode();
/** Only the theme's provider calls this. */
export const setActiveThemeMode = activeMode.set;
export const getActiveThemeMode = activeMode.get;

const dark = {
  bg: '#050C16',
  surface: '#0D1D30',
  surfaceAlt: '#132A44',
  surfaceRaised: '#183650',
  text: '#F6F9FC',
  muted: '#A8B7C9',
  line: '#2A4764',
  softBlue: '#102B49',
  softLime: '#1C2B0E',
  successSoft: '#123526',
  warningSoft: '#3B2D0F',
  dangerSoft: '#3A1B21',
  previewBackdrop: '#02070D',
};

export const driverThemePalettes = {
  light: {
    bg: '#F4F7FB',
    surface: '#FFFFFF',
    surfaceAlt: '#F7F9FC',
    surfaceRaised: '#FFFFFF',
    text: '#10243E',
    muted: '#66788D',
    line: '#DCE5EF',
    softBlue: '#EEF4FA',
    softLime: '#F2F8DF',
    successSoft: '#E9F8F0',
    warningSoft: '#FFF7E4',
    dangerSoft: '#FFF0F1',
    previewBackdrop: '#E6EDF6',
  },
  dark,
};

/** The colours of the driver's screens; components take them from `useThemed`. */
export const C = createTokens(driverThemePalettes, getActiveThemeMode, {
  brandNavy: '#071E46',
  brandLime: '#B6F000',
  onLime: '#071E46',
  // A getter, so that each read follows the active mode. A plain value would keep the mode from
  // when the module loaded.
  get navy() {
    return activeMode.get() === 'dark' ? dark.text : '#071E46';
  },
  blue: '#0757E8',
  get blueText() {
    return activeMode.get() === 'dark' ? '#85B8FF' : '#0757E8';
  },
  lime: '#B6F000',
  teal: '#0757E8',
  get tealDark() {
    return activeMode.get() === 'dark' ? '#B6F000' : '#071E46';
  },
  green: '#18A96B',
  white: '#FFFFFF',
  warning: '#F59E0B',
  danger: '#E44949',
});

export const typography = {
  micro: 9,
  caption: 10,
  bodySmall: 11.5,
  body: 13,
  button: 12,
  section: 16,
  title: 22,
} as const;

const BRAND = ['#071E46', '#B6F000', '#0757E8', '#18A96B', '#F59E0B', '#E44949'];
const SURFACE =
  /card|panel|item|row|chip|pill|tab|stat|tile|box|section|summary|snapshot|insight|metric|link|field|input|button|wrap|container|block|badge|bubble|composer/i;
/**
 * Wins over `SURFACE`: "cardOverlay" matches both and keeps its translucent colour.
 */
const VEIL = /overlay|backdrop|shade|scrim|glow|shadow|floor|halo/i;

export const { createThemedStyleSheet, useColors, useThemed } = createThemedStyles(
  C,
  activeMode,
  toDark,
);

/**
 * The order matters: translucent colours have their own rules, and what can't be parsed stays as
 * it is, as do shadows. Then borders, text and backgrounds are decided apart.
 */
function toDark(entryName: string, property: ColorProperty, value: string): string {
  if (isFunctional(value)) return functionalToDark(entryName, property, value);
  const rgb = hexRgb(value);
  if (!rgb || property === 'shadowColor') return value;
  const light = luminance(rgb);
  const color = value.toUpperCase();
  const isBrand = BRAND.includes(color);

  if (property.startsWith('border')) return !isBrand && light > 0.5 ? dark.line : value;

  const isPlainWhite = color === '#FFFFFF' || color === '#FFF';
  if (property !== 'backgroundColor') {
    if (isPlainWhite) return value;
    // Must come before the brand check, which would return this blue unchanged.
    if (color === '#0757E8') return '#85B8FF';
    if (isBrand) return value;
    // Dark text turns light and mid greys turn muted: #10243E has a luminance of about 0.02 and
    // becomes `text`, #66788D has about 0.18 and becomes `muted`.
    if (light < 0.13) return dark.text;
    return light < 0.47 ? dark.muted : value;
  }

  if (isPlainWhite) return dark.surface;
  if (isBrand || light <= 0.72) return value;
  const [red, green, blue] = rgb;
  // Pale backgrounds go by tint, and the first match wins. #FFF7E4 is 255, 247, 228: 255 > 252 and
  // 247 > 235, so `warningSoft`. #E9F8F0 gives `successSoft`, #EEF4FA `softBlue`, and the nearly
  // grey #F7F9FC `surfaceAlt`.
  if (red > blue + 24 && green > blue + 7) return dark.warningSoft;
  if (green > red + 6 && green > blue + 7) return dark.successSoft;
  return blue > red + 5 ? dark.softBlue : dark.surfaceAlt;
}

function functionalToDark(entryName: string, property: ColorProperty, value: string): string {
  const parts = rgbaParts(value);
  if (!parts) return value;
  const { rgb, alpha } = parts;
  if (property !== 'backgroundColor') {
    const isFaint = luminance(rgb) < 0.35 || alpha < 0.35;
    return property.startsWith('border') && isFaint ? dark.line : value;
  }
  // Keeps the opacity but not below 0.55: white at 0.2 becomes rgba(19,40,66,0.55).
  if (isWhite(rgb)) return `rgba(19,40,66,${Math.max(0.55, alpha).toFixed(2)})`;
  const isShadedSurface = !VEIL.test(entryName) && SURFACE.test(entryName);
  // A faint dark tint would hardly show on a dark screen, so it becomes an opaque surface.
  return isShadedSurface && luminance(rgb) < 0.18 && alpha <= 0.22 ? dark.surfaceAlt : value;
}
