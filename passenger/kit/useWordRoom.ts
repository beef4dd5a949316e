import { useWindowDimensions } from 'react-native';

/**
 * Keeps words whole in a row that wraps: with letters as large as the phone sets them, what has no room
 * beside the words goes below. `width` is what the longest word needs in ordinary letters.
 */
export function useWordRoom(width: number): { minWidth: number } {
  return { minWidth: width * useWindowDimensions().fontScale };
}
