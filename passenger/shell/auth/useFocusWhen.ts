import { useEffect, useRef } from 'react';
import type { TextInput } from 'react-native';

// A field can't take the focus before it has been drawn.
const DRAWN_MS = 250;
/** A dialog that fades away gives the focus back to where it was. */
export const DIALOG_GONE_MS = 400;

/** For the `ref` of a field that comes up to be filled in next: nobody has to look for it. */
export function useFocusWhen(isAsked: boolean, delayMs = DRAWN_MS) {
  const input = useRef<TextInput>(null);
  useEffect(() => {
    if (!isAsked) return;
    const timer = setTimeout(() => input.current?.focus(), delayMs);
    return () => clearTimeout(timer);
  }, [isAsked, delayMs]);
  return input;
}
