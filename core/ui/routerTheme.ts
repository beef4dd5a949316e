import { DefaultTheme } from 'expo-router';

/** The router paints nothing behind the screens: the app's one background shows through them. */
export const ROUTER_THEME = {
  ...DefaultTheme,
  colors: { ...DefaultTheme.colors, background: 'transparent' },
};
