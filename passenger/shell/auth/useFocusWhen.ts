import { useEffect, useEffectEvent } from 'react';

// A new field can only be focused once it is on screen.
const DRAWN_MS = 250;
/** Wait this long after a dialog closes, since it returns the focus to where it was before. */
export const DIALOG_GONE_MS = 400;

/** Focuses a field that has just appeared and is to be filled in next. */
export function useFocusWhen(isAsked: boolean, focus: () => void, delayMs = DRAWN_MS) {
  const focusNow = useEffectEvent(focus);
  useEffect(() => {
    if (!isAsked) return;
    const timer = setTimeout(() => focusNow(), delayMs);
    return () => clearTimeout(timer);
  }, [isAsked, delayMs]);
}
