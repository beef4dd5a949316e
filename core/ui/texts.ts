import { fonts } from '@/core/theme/themedStyles';

/**
 * Text styles for drivers and passengers. Add the colour in the sheet:
 * `name: { ...texts.strong, color: c.text }`.
 */
export const texts = {
  title: { fontFamily: fonts.black, fontSize: 20 },
  section: { fontFamily: fonts.black, fontSize: 16 },
  strong: { fontFamily: fonts.bold, fontSize: 14 },
  label: { fontFamily: fonts.bold, fontSize: 13 },
  body: { fontFamily: fonts.medium, fontSize: 13 },
  note: { fontFamily: fonts.medium, fontSize: 12 },
  /** For small text in capitals above a title. */
  eyebrow: { fontFamily: fonts.bold, fontSize: 10, letterSpacing: 1 },
  /**
   * The text colour on lime and amber, which stay bright in dark mode:
   * `name: { ...texts.strong, ...texts.onLime }`.
   */
  onLime: { color: '#071E46', __keltoFixedColors: true },
} as const;
