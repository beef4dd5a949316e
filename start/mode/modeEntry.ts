import { createContext } from 'react';

export interface ModeEntry {
  /** The fonts have loaded, or failed to. */
  fontsReady: boolean;
  /** The mode screen tells whether it may be seen; the start picture stays until then. */
  reportReady: (ready: boolean) => void;
}

/** Between the root layout and the mode screen. */
export const ModeEntryContext = createContext<ModeEntry>({
  fontsReady: true,
  reportReady: () => undefined,
});

/** The entry only sends the user on: the start picture never lifts over it. */
export function canRevealInitialRoute(path: string, modeReady: boolean): boolean {
  if (path === '' || path === '/' || path === '/index') return false;
  return path !== '/mode' || modeReady;
}
