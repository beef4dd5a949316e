import { createContext, type ReactNode, useContext, useMemo } from 'react';

import { KELTO_THEME_STORAGE_KEY } from '@/core/storage/keys';
import { colors, setActiveThemeMode } from '@/core/theme/passengerTheme';
import { SideContext } from '@/core/theme/side';
import type { ThemeMode } from '@/core/theme/themeMode';
import { useThemeMode } from '@/core/theme/useThemeMode';

export interface PassengerThemeContextValue {
  mode: ThemeMode;
  colors: typeof colors;
  setMode(mode: ThemeMode): Promise<void>;
}

const ThemeContext = createContext<PassengerThemeContextValue | null>(null);
const KEYS = [KELTO_THEME_STORAGE_KEY];

export function useKeltoTheme(): PassengerThemeContextValue {
  const value = useContext(ThemeContext);
  if (!value) throw new Error('useKeltoTheme debe usarse dentro de KeltoThemeProvider');
  return value;
}

export function KeltoThemeProvider({ children }: { children: ReactNode }) {
  const { mode, setMode } = useThemeMode(setActiveThemeMode, KEYS);
  const value = useMemo(() => ({ mode, colors, setMode }), [mode, setMode]);
  return (
    <ThemeContext.Provider value={value}>
      <SideContext.Provider value="passenger">{children}</SideContext.Provider>
    </ThemeContext.Provider>
  );
}
