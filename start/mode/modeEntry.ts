import { createContext } from 'react';

export interface ModeEntry {
  /** The fonts have loaded, or failed to. */
  fontsReady: boolean;
  /** The mode screen reports when it is ready; the splash stays until then. */
  reportReady: (ready: boolean) => void;
}

/** Between the root layout and the mode screen. */
export const ModeEntryContext = createContext<ModeEntry>({
  fontsReady: true,
  reportReady: () => undefined,
});

/** The splash stays over "/", which only redirects. */
export function canRevealInitialRoute(path: string, modeReady: boolean): boolean {
  if (path === '' || path === '/' || path === '/index') return false;
  return path !== '/mode' || modeReady;
}
