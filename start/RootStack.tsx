/*
 * Renders the app's navigator with options that follow the reduced-motion setting. Only `mode` is
 * named, because it needs its own animation; expo-router adds the other routes itself.
 */
import { Stack, ThemeProvider } from 'expo-router';

import { ROUTER_THEME } from '@/core/ui/routerTheme';
import { stackOptions } from '@/core/ui/stackOptions';
import { useReduceMotion } from '@/core/ui/useReduceMotion';

/** Every screen of the app, phone or browser. */
export function RootStack() {
  const reduceMotion = useReduceMotion();
  return (
    <ThemeProvider value={ROUTER_THEME}>
      <Stack screenOptions={stackOptions(reduceMotion)}>
        <Stack.Screen
          name="mode"
          options={{ animation: 'none', animationTypeForReplace: 'push' }}
        />
      </Stack>
    </ThemeProvider>
  );
}
