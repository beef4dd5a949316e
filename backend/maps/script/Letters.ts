/**
 * Splits street names into letters, which the map draws along the street. The browser's own
 * splitter knows every script of the world, and takes a quarter of a second for its first word on a
 * cheap phone.
 */
export class Letters {
  segment = (text: string) => Array.from(text, (segment) => ({ segment }));
}
