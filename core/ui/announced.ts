/**
 * Makes screen readers read a new text aloud. Browsers need the role, phones the live region. Android
 * forgets the live region of a view that only arranges others, unless it is told to keep that view.
 */

/** For failures: interrupts what is being read. */
export const ANNOUNCED_ERROR = {
  accessibilityRole: 'alert',
  accessibilityLiveRegion: 'assertive',
  collapsable: false,
} as const;

/** For other messages: waits until the screen reader has finished. */
export const ANNOUNCED_NEWS = {
  role: 'status',
  accessibilityLiveRegion: 'polite',
  collapsable: false,
} as const;
