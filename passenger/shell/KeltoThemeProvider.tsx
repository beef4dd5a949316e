import {
  createContext,
  type ReactNode,
  useCallback,
  useContext,
  useEffect,
  useMemo,
  useState,
} from 'react';

import { KELTO_THEME_STORAGE_KEY } from '@/core/storage/keys';
import { storage } from '@/core/storage/secureItems';
import { colors, setActiveThemeMode } from '@/core/theme/passengerTheme';
import { publishSharedKeltoTheme, subscribeSharedKeltoTheme } from '@/core/theme/themeBus';
import type { ThemeMode } from '@/core/theme/themeMode';
import { colorScheme } from '@/device/color-scheme';

export interface PassengerThemeContextValue {
  mode: ThemeMode;
  colors: typeof colors;
  /** Rejects when the choice can't be remembered; it holds until the next start all the same. */
  setMode(mode: ThemeMode): Promise<void>;
}

const ThemeContext = createContext<PassengerThemeContextValue | null>(null);

export function useKeltoTheme(): PassengerThemeContextValue {
  const value = useContext(ThemeContext);
  if (!value) throw new Error('useKeltoTheme debe usarse dentro de KeltoThemeProvider');
  return value;
}

function applyMode(mode: ThemeMode): void {
  setActiveThemeMode(mode);
  colorScheme.use(mode);
}

setActiveThemeMode('light');

export function KeltoThemeProvider({ children }: { children: ReactNode }) {
  const [mode, setModeState] = useState<ThemeMode>('light');

  useEffect(() => {
    let mounted = true;
    const show = (next: ThemeMode) => {
      applyMode(next);
      setModeState(next);
    };
    applyMode('light');
    const unsubscribe = subscribeSharedKeltoTheme(show);
    storage
      .getItemAsync(KELTO_THEME_STORAGE_KEY)
      .then((stored) => mounted && show(stored === 'dark' ? 'dark' : 'light'))
      .catch(() => undefined);
    return () => {
      mounted = false;
      unsubscribe();
    };
  }, []);

  const setMode = useCallback(async (next: ThemeMode) => {
    applyMode(next);
    setModeState(next);
    publishSharedKeltoTheme(next);
    await storage.setItemAsync(KELTO_THEME_STORAGE_KEY, next);
  }, []);

  const value = useMemo(() => ({ mode, colors, setMode }), [mode, setMode]);
  return <ThemeContext.Provider value={value}>{children}</ThemeContext.Provider>;
}
