import { useEffect, useEffectEvent } from 'react';

// A field can't take the focus before it has been drawn.
const DRAWN_MS = 250;
/** A dialog that fades away gives the focus back to where it was. */
export const DIALOG_GONE_MS = 400;

/** For a field that comes up to be filled in next: nobody has to look for it. */
export function useFocusWhen(isAsked: boolean, focus: () => void, delayMs = DRAWN_MS) {
  const focusNow = useEffectEvent(focus);
  useEffect(() => {
    if (!isAsked) return;
    const timer = setTimeout(() => focusNow(), delayMs);
    return () => clearTimeout(timer);
  }, [isAsked, delayMs]);
}
