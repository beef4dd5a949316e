import { useWindowDimensions } from 'react-native';

const LARGE = 1.3;

/**
 * Whether the user's font is so large that a fixed header would leave no room for the content. The
 * header must then scroll, too.
 */
export const useLargeLetters = () => useWindowDimensions().fontScale > LARGE;
