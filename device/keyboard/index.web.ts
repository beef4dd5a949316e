import { catchFocus, keepFocus, leaveField, returnFocus } from './keepFocus';
import { pressByKeys } from './realKeys';
import type { Keyboard } from './types';

pressByKeys();
returnFocus();

// In pixels. Browser bars are lower than this, and keyboards are higher.
const LEAST_HEIGHT = 150;

/**
 * Reports when the on-screen keyboard opens or closes. It reduces the visible part of the page, but
 * not the size of the page itself.
 */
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
  dismiss: leaveField,
  dismissMode: 'none',
};
