/**
 * Returns a function that closes the window above the app's screens, if there is one: the system's
 * questions first, then the app's dialogs.
 */
export function topWindow(): (() => void) | undefined {
  const question = [...document.querySelectorAll('dialog[open]')].at(-1);
  if (question) return () => question.dispatchEvent(new Event('cancel', { cancelable: true }));
  if (!document.querySelector('[aria-modal=true]')) return undefined;
  // A modal in a browser doesn't notice the back button, but closes with this key.
  return () => document.dispatchEvent(new KeyboardEvent('keyup', { key: 'Escape' }));
}
