import type { Clipboard } from './types';

export const clipboard: Clipboard = {
  async copy(text) {
    // Browsers offer the clipboard only to pages with a secure address.
    if (!navigator.clipboard) throw new Error('This page may not write to the clipboard.');
    await navigator.clipboard.writeText(text);
  },
};
