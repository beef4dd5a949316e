/*
 * Holds the passenger's colours, sizes and rules for dark styles, with an active mode of its own.
 * Token getters read that mode on each access, and `createThemedStyles` gets the same mode
 * together with `toDark`. The rules resemble the driver's, but their limits and brand colours
 * differ, so a change in one theme doesn't reach the other.
 */
import { createActiveMode } from './activeMode';
import { hexRgb, isFunctional, isWhite, luminance, rgbaParts } from './colorMath';
import { type ColorProperty, createThemedStyles, createTokens } from './themedStyles';

export { fonts } from './themedStyles';

// Separate from the driver's mode: only the passenger's theme provider sets it.
const activeMode = createActiveMode();
export const setActiveThemeMode = activeMode.set;
export const getActiveThemeMode = activeMode.get;

const dark = {
  background: '#07111F',
  surface: '#0C192B',
  surfaceAlt: '#10223A',
  surfaceRaised: '#132842',
  text: '#F4F7FB',
  muted: '#A5B3C6',
  line: '#21344D',
  sky: '#142218',
  skyStrong: '#284019',
  successSoft: '#0E2B22',
  warningSoft: '#33280F',
  dangerSoft: '#35191C',
  infoSoft: '#102540',
  previewBackdrop: '#030A13',
};

export const themePalettes = {
  light: {
    background: '#F4F7FB',
    surface: '#FFFFFF',
    surfaceAlt: '#F7F9FC',
    surfaceRaised: '#FFFFFF',
    text: '#0B2441',
    muted: '#667A90',
    line: '#DCE5EF',
    sky: '#F5FBE8',
    skyStrong: '#E2F2B7',
    successSoft: '#E8F9F1',
    warningSoft: '#FFF5DA',
    dangerSoft: '#FDEAEA',
    infoSoft: '#EEF4FF',
    previewBackdrop: '#E6EDF6',
  },
  dark,
};

/**
 * Call it inside a getter, as below. At the top level it would run once and fix the colour to the
 * mode at load.
 */
const byMode = (light: string, inTheDark: string) =>
  activeMode.get() === 'dark' ? inTheDark : light;

/** The colours of the passenger's screens; components take them from `useThemed`. */
export const colors = createTokens(themePalettes, getActiveThemeMode, {
  brandNavy: '#071E46',
  get navy() {
    return byMode('#071E46', dark.text);
  },
  navySoft: '#0B3475',
  navyLight: '#0757E8',
  blue: '#0757E8',
  get blueText() {
    return byMode('#0757E8', '#85B8FF');
  },
  blueSoft: '#2D7BF2',
  lime: '#B6F000',
  limeDark: '#7CA800',
  teal: '#B6F000',
  get tealDark() {
    return byMode('#071E46', '#B6F000');
  },
  cyan: '#B6F000',
  green: '#18A96F',
  warning: '#F59E0B',
  danger: '#E44949',
  white: '#FFFFFF',
  black: '#07111F',
  onLime: '#071E46',
  onNavy: '#FFFFFF',
  get timelineApproaching() {
    return byMode('#157347', '#58D39B');
  },
  get timelinePassed() {
    return byMode('#B4232D', '#FF8A8A');
  },
  get accentText() {
    return byMode('#071E46', '#B6F000');
  },
});

export const spacing = { xs: 4, sm: 8, md: 12, lg: 16, xl: 24, xxl: 32 } as const;
/**
 * `pill` is larger than half the height of usual controls, which rounds their ends fully.
 */
export const radius = { sm: 8, md: 12, lg: 16, xl: 20, pill: 999 } as const;
export const shadow = {
  shadowColor: '#071E46',
  shadowOpacity: 0.09,
  shadowRadius: 16,
  shadowOffset: { width: 0, height: 8 },
  elevation: 3,
} as const;

const BRAND = [
  '#071E46',
  '#B6F000',
  '#0757E8',
  '#2D7BF2',
  '#F59E0B',
  '#E44949',
  '#C92A2A',
  '#A61B1B',
  '#18A96F',
  '#18A96B',
  '#16875E',
  '#156B4D',
];
// Entries with text on a lime surface. It stays navy in dark mode.
const ON_LIME =
  /primary|cta|submit|next|confirm|travel|lime|selected|activeText|buttonText|actionText|seatPickTextActive|successButtonText/i;

export const { createThemedStyleSheet, useColors, useThemed } = createThemedStyles(
  colors,
  activeMode,
  toDark,
);

/**
 * Takes a colour as written for light mode and returns the one for dark mode. The entry's name
 * matters only for navy text; everything else depends on property and colour.
 */
function toDark(entryName: string, property: ColorProperty, value: string): string {
  if (isFunctional(value)) {
    const parts = rgbaParts(value);
    const isWhiteSurface = property === 'backgroundColor' && parts !== null && isWhite(parts.rgb);
    // The opacity is dropped: white at 0.2 becomes the opaque `surfaceRaised`. Other translucent
    // colours stay, borders and text included.
    return isWhiteSurface ? dark.surfaceRaised : value;
  }
  const rgb = hexRgb(value);
  if (!rgb || property === 'shadowColor') return value;
  const light = luminance(rgb);
  const color = value.toUpperCase();
  const isBrand = BRAND.includes(color);

  // Only pale borders change. A brand colour keeps its meaning, however bright: lime stays lime.
  if (property.startsWith('border')) return !isBrand && light > 0.55 ? dark.line : value;

  const isPlainWhite = color === '#FFFFFF' || color === '#FFF';
  if (property !== 'backgroundColor') {
    if (isPlainWhite) return value;
    // The pattern matches anywhere in the name, in any case. Navy in "buttonText" stays navy,
    // while in "title" it becomes the light `text`. Renaming a style entry can therefore change
    // its dark colour.
    if (color === '#071E46') return ON_LIME.test(entryName) ? value : dark.text;
    if (color === '#0757E8') return '#85B8FF';
    // These greens and the blue above are also in `BRAND`, so they must be handled before the next
    // check returns them unchanged.
    if (color === '#16875E' || color === '#156B4D') return '#58D39B';
    if (isBrand) return value;
    // For colours outside `BRAND`: #0B2441 is dark enough for `text`, while #667A90, at about
    // 0.19, becomes `muted`.
    if (light < 0.12) return dark.text;
    return light < 0.42 ? dark.muted : value;
  }

  if (isPlainWhite) return dark.surface;
  // Backgrounds that are already dark or of medium brightness stay; only pale ones go on to the
  // tint tests.
  if (isBrand || light <= 0.72) return value;
  const [red, green, blue] = rgb;
  // The first match wins. #FFF5DA is 255, 245, 218: 255 > 240 and 245 > 226, so `warningSoft`.
  // #F5FBE8 is 245, 251, 232: it fails that test, but 251 > 249 and 251 > 240, so `sky`. #EEF4FF
  // is bluer than both and becomes `infoSoft`.
  if (red > blue + 22 && green > blue + 8) return dark.warningSoft;
  if (green > red + 4 && green > blue + 8) return dark.sky;
  return blue > red + 4 ? dark.infoSoft : dark.surfaceAlt;
}
