/*
 * Wraps its children in the device's navigation provider and passes the controller that it reports
 * to the session module, from where code outside React can end guidance. The colours of the terms
 * follow the driver's dark or light theme.
 */
import type { ReactNode } from 'react';

import { useKeltoDriverTheme } from '@/core/theme/KeltoDriverThemeProvider';
import { navigation } from '@/device/navigation';

import { registerKeltoNavigationController } from './session';

const DARK = { backgroundColor: '#0C192B', titleColor: '#F5F8FC' };
const LIGHT = { backgroundColor: '#FFFFFF', titleColor: '#071E46' };

export function KeltoNavigationProvider({ children }: { children: ReactNode }) {
  const { isDark } = useKeltoDriverTheme();
  return (
    <navigation.Provider
      terms={{
        title: 'Navegación Kelto',
        companyName: 'Kelto',
        ...(isDark ? DARK : LIGHT),
      }}
      onController={registerKeltoNavigationController}
    >
      {children}
    </navigation.Provider>
  );
}
