import type { ShareSheet } from './types';

export const shareSheet: ShareSheet = {
  async open({ title, message }) {
    if (!navigator.share) return false;
    try {
      await navigator.share({ title, text: message });
    } catch (error) {
      // Closing the sheet counts as a failure there.
      if ((error as Error).name !== 'AbortError') return false;
    }
    return true;
  },
};
