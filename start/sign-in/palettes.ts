/** Colours of the sign-in card, which don't come from the theme. */
export const PALETTES = {
  light: {
    panel: '#FFFFFF',
    surface: '#FFFFFF',
    text: '#071E46',
    muted: '#607187',
    line: '#BBC9D8',
    accent: '#183E67',
    secondaryBg: '#E9F6F3',
    secondaryLine: '#C3E2D8',
    buttonBg: '#071E46',
    buttonText: '#FFFFFF',
    error: '#B4232F',
  },
  dark: {
    panel: '#0D1D30',
    surface: '#132A44',
    text: '#F6F9FC',
    muted: '#B9C7D8',
    line: '#48617C',
    accent: '#B6F000',
    secondaryBg: '#173B3A',
    secondaryLine: '#37625B',
    buttonBg: '#B6F000',
    buttonText: '#071E46',
    error: '#FF9DA4',
  },
};

/**
 * PALETTES isn't declared "as const", so each colour here is a plain string and the dark palette
 * fits this type too, as long as it has the same keys as the light one.
 */
export type Palette = (typeof PALETTES)['light'];
