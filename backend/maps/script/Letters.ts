/**
 * Splits names into letters for those that follow a street. The browser's own splitter knows every
 * script of the world, and takes a cheap phone a quarter of a second at its first word.
 */
export class Letters {
  segment = (text: string) => Array.from(text, (segment) => ({ segment }));
}
