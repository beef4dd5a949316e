import { useWindowDimensions } from 'react-native';

const LARGE = 1.3;

/** With letters this much larger a head that stays in place leaves no room for what is below: it scrolls too. */
export const useLargeLetters = () => useWindowDimensions().fontScale > LARGE;
