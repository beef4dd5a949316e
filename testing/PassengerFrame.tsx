import type { ReactNode } from 'react';

import { KeltoModalProvider } from '@/passenger/shell/dialogs/KeltoModalProvider';
import { KeltoThemeProvider } from '@/passenger/shell/KeltoThemeProvider';

/** The theme and the dialogs that every passenger screen stands in: a `Frame` for `openScreen`. */
export const PassengerFrame = ({ children }: { children: ReactNode }) => (
  <KeltoThemeProvider>
    <KeltoModalProvider>{children}</KeltoModalProvider>
  </KeltoThemeProvider>
);
