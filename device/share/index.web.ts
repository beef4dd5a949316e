import type { ShareSheet } from './types';

export const shareSheet: ShareSheet = {
  async open({ title, message }) {
    if (!navigator.share) return false;
    try {
      await navigator.share({ title, text: message });
    } catch (error) {
      // Browsers report this error when the user closes the sheet.
      if ((error as Error).name !== 'AbortError') return false;
    }
    return true;
  },
};
