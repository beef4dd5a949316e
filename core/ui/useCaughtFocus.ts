import { useEffect, useRef } from 'react';
import type { View } from 'react-native';

import { keyboard } from '@/device/keyboard';

/**
 * In a browser, the keyboard's focus is lost if the focused button disappears when an area changes
 * its content. The view that gets `target` then takes the focus, each time `news` changes, if it
 * was in the area. Give that view `tabIndex={-1}`.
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
