import { useWindowDimensions } from 'react-native';

/**
 * The minimum width for a text in a row that wraps, so that large text doesn't break its words.
 * Whatever doesn't fit beside the text then moves below it. `width` is what the longest word needs
 * at the normal text size.
 */
export function useWordRoom(width: number): { minWidth: number } {
  return { minWidth: width * useWindowDimensions().fontScale };
}
