import { catchFocus, keepFocus, returnFocus } from './keepFocus';
import { pressByKeys } from './realKeys';
import type { Keyboard } from './types';

pressByKeys();
returnFocus();

// No browser bar is this high and no keyboard this low.
const LEAST_HEIGHT = 150;

/** An on-screen keyboard takes height from what is seen of the page, and leaves the page as it is. */
function onChange(wanted: boolean) {
  return (listener: () => void) => {
    const viewport = window.visualViewport;
    if (!viewport) return () => undefined;
    const isUp = () => window.innerHeight - viewport.height * viewport.scale > LEAST_HEIGHT;
    let wasUp = isUp();
    const report = () => {
      if (isUp() === wasUp) return;
      wasUp = !wasUp;
      if (wasUp === wanted) listener();
    };
    viewport.addEventListener('resize', report);
    return () => viewport.removeEventListener('resize', report);
  };
}

export const keyboard: Keyboard = {
  onShown: onChange(true),
  onHidden: onChange(false),
  keepFocus,
  catchFocus,
  dismiss: () => (document.activeElement as HTMLElement | null)?.blur(),
};
