/** A bordered surface, to spread in a sheet: `card: { ...bordered(c), padding: 14 }`. */
export const bordered = (c: { surface: string; line: string }) => ({
  backgroundColor: c.surface,
  borderWidth: 1,
  borderColor: c.line,
});
