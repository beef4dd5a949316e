import type { Clipboard } from './types';

export const clipboard: Clipboard = {
  async copy(text) {
    // Only pages with a secure address have one.
    if (!navigator.clipboard) throw new Error('This page may not write to the clipboard.');
    await navigator.clipboard.writeText(text);
  },
};
