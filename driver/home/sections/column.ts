/** How the home's content stands on the page; wide windows leave room at its sides. */
export const COLUMN = {
  width: '100%',
  maxWidth: 600,
  alignSelf: 'center',
  paddingHorizontal: 14,
} as const;
