/** The layout of the home's content. Wide windows leave room at its sides. */
export const COLUMN = {
  width: '100%',
  maxWidth: 600,
  alignSelf: 'center',
  paddingHorizontal: 14,
} as const;
