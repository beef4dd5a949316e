/** Makes screen readers read a new text aloud. Browsers need the role, phones the live region. */

/** For failures: interrupts what is being read. */
export const ANNOUNCED_ERROR = {
  accessibilityRole: 'alert',
  accessibilityLiveRegion: 'assertive',
} as const;

/** For other messages: waits until the screen reader has finished. */
export const ANNOUNCED_NEWS = { role: 'status', accessibilityLiveRegion: 'polite' } as const;
