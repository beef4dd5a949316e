import { createContext } from 'react';

export interface ModeEntry {
  /** Whether the fonts have loaded, or failed to. */
  fontsReady: boolean;
  /** The mode screen reports when it is ready; the splash stays until then. */
  reportReady: (ready: boolean) => void;
}

/** Lets the mode screen tell the root layout that it is ready, and read whether the fonts are. */
export const ModeEntryContext = createContext<ModeEntry>({
  fontsReady: true,
  reportReady: () => undefined,
});

/** The splash stays over "/", which only redirects. */
export function canRevealInitialRoute(path: string, modeReady: boolean): boolean {
  if (path === '' || path === '/' || path === '/index') return false;
  return path !== '/mode' || modeReady;
}
