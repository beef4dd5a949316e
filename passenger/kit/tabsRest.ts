import { useEffect } from 'react';
import { create } from 'zustand';

const useTimes = create(() => ({ uncovered: 0 }));

/**
 * For a panel that covers the whole screen. When it closes, the tabs ignore a second tap on its
 * last button.
 */
export const useCoversTabs = (isOpen: boolean) =>
  useEffect(() => {
    if (!isOpen) return undefined;
    return () => useTimes.setState(({ uncovered }) => ({ uncovered: uncovered + 1 }));
  }, [isOpen]);

/** Changes each time such a panel closes and uncovers the tabs. */
export const useTabsUncovered = () => useTimes(({ uncovered }) => uncovered);
