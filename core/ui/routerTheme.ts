import { DefaultTheme } from 'expo-router';

/** Transparent screens, so that the app's background shows. */
export const ROUTER_THEME = {
  ...DefaultTheme,
  colors: { ...DefaultTheme.colors, background: 'transparent' },
};
