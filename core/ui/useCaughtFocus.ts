import { useEffect, useRef } from 'react';
import type { View } from 'react-native';

import { keyboard } from '@/device/keyboard';

/**
 * In a browser, the focus is lost if the focused button disappears when an area changes its
 * content. Each time `news` changes, the view that gets `target` takes over the focus that was lost
 * in the area. Give that view `tabIndex={-1}`.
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
