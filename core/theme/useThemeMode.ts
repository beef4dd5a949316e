import { useCallback, useEffect, useState } from 'react';

import { getStoredItem, setStoredItem } from '@/core/storage/secureItems';
import { colorScheme } from '@/device/color-scheme';

import { publishSharedKeltoTheme, subscribeSharedKeltoTheme } from './themeBus';
import type { ThemeMode } from './themeMode';

/**
 * The light or dark mode of one side of the app. It is stored under `keys`, and the first one with
 * a value decides. While both sides are mounted, they change together.
 */
export function useThemeMode(setTokens: (mode: ThemeMode) => void, keys: readonly string[]) {
  const [mode, setModeState] = useState<ThemeMode>('light');

  const apply = useCallback(
    (next: ThemeMode) => {
      setTokens(next);
      colorScheme.use(next);
    },
    [setTokens],
  );
  // Set the tokens before the state, so that the next render uses the new sheets.
  const show = useCallback(
    (next: ThemeMode) => {
      apply(next);
      setModeState(next);
    },
    [apply],
  );

  useEffect(() => {
    // A choice made while the store is being read wins over the stored one.
    let isAwaited = true;
    apply('light');
    const unsubscribe = subscribeSharedKeltoTheme((next) => {
      isAwaited = false;
      show(next);
    });
    storedMode(keys).then(
      (stored) => isAwaited && show(stored),
      () => undefined,
    );
    return () => {
      isAwaited = false;
      unsubscribe();
    };
  }, [apply, show, keys]);

  /** Rejects if the choice can't be stored. It still applies until the app restarts. */
  const setMode = useCallback(
    async (next: ThemeMode) => {
      show(next);
      publishSharedKeltoTheme(next);
      await Promise.all(keys.map((key) => setStoredItem(key, next)));
    },
    [show, keys],
  );

  return { mode, setMode };
}

async function storedMode(keys: readonly string[]): Promise<ThemeMode> {
  for (const key of keys) {
    const stored = await getStoredItem(key);
    if (stored) return stored === 'dark' ? 'dark' : 'light';
  }
  return 'light';
}
