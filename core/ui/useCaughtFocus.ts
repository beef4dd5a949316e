import { useEffect, useRef } from 'react';
import type { View } from 'react-native';

import { keyboard } from '@/device/keyboard';

/**
 * In a browser the keyboard's focus is lost with the button that had it, when an area changes what it shows.
 * With each new `news` the view that gets `target` takes it then, if it was in the area; give that view
 * `tabIndex={-1}`.
 */
export function useCaughtFocus(news: unknown) {
  const target = useRef<View>(null);
  const hasFocus = useRef(false);
  useEffect(() => {
    if (hasFocus.current) keyboard.catchFocus(target.current);
  }, [news]);
  return {
    target,
    area: {
      onFocus() {
        hasFocus.current = true;
      },
      onBlur() {
        hasFocus.current = false;
      },
    },
  };
}
