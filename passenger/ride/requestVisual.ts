/** The sizes that all screens for requesting a ride share. */
export const requestVisual = {
  title: 20,
  titleLine: 25,
  section: 13,
  sectionLine: 17,
  option: 11.5,
  optionLine: 15,
  secondary: 10,
  secondaryLine: 13,
  seat: 18,
  seatLine: 21,
  amount: 22,
  action: 12,
  cardRadius: 14,
  optionRadius: 10,
  cardPadding: 10,
  gap: 6,
  optionHeight: 46,
  actionHeight: 48,
  actionRadius: 12,
} as const;

/** These colours are the same in both themes. */
export const accents = { navy: '#071E46', blue: '#0757E8', lime: '#B6F000' } as const;
