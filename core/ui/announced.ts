/**
 * What a screen reader says by itself when it comes up. A browser goes by the role, a phone by the
 * live region.
 */

/** Something went wrong: interrupts what is being read. */
export const ANNOUNCED_ERROR = {
  accessibilityRole: 'alert',
  accessibilityLiveRegion: 'assertive',
} as const;

/** News that can wait for the end of the sentence. */
export const ANNOUNCED_NEWS = { role: 'status', accessibilityLiveRegion: 'polite' } as const;
