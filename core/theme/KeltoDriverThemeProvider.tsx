/*
 * Gives the driver's screens their mode, colours and setters through a context. A change goes
 * through `useThemeMode`, which gets the setter of the mode that the colours in `driverTheme`
 * depend on.
 */
import { createContext, type ReactNode, useContext, useMemo } from 'react';

import { DRIVER_THEME_STORAGE_KEY, KELTO_THEME_STORAGE_KEY } from '@/core/storage/keys';

import { C, setActiveThemeMode } from './driverTheme';
import type { ThemeMode } from './themeMode';
import { useThemeMode } from './useThemeMode';

export interface DriverThemeContextValue {
  mode: ThemeMode;
  isDark: boolean;
  colors: typeof C;
  setMode(mode: ThemeMode): Promise<void>;
  toggleTheme(): Promise<void>;
}

const ThemeContext = createContext<DriverThemeContextValue | null>(null);

// The second key is from the former, separate driver's app.
const KEYS = [KELTO_THEME_STORAGE_KEY, DRIVER_THEME_STORAGE_KEY];

export function useKeltoDriverTheme(): DriverThemeContextValue {
  const value = useContext(ThemeContext);
  if (!value) {
    throw new Error('useKeltoDriverTheme debe usarse dentro de KeltoDriverThemeProvider');
  }
  return value;
}

export function KeltoDriverThemeProvider({ children }: { children: ReactNode }) {
  const { mode, setMode } = useThemeMode(setActiveThemeMode, KEYS);
  // `colors` is the same object in both modes. Consumers render again because a new mode makes a
  // new value around it.
  const value = useMemo(() => {
    const isDark = mode === 'dark';
    // Bound to this render's mode: one kept from a light render sets dark each time.
    const toggleTheme = () => setMode(isDark ? 'light' : 'dark');
    return { mode, isDark, colors: C, setMode, toggleTheme };
  }, [mode, setMode]);
  return <ThemeContext.Provider value={value}>{children}</ThemeContext.Provider>;
}
