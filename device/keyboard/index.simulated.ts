import { createListeners } from '@/device/listeners';
import { hasScreen } from '@/device/page';
import { controls, onReset } from '@/device/simulated/phone';

import { catchFocus, keepFocus, leaveField, returnFocus } from './keepFocus';
import { pressByKeys } from './realKeys';
import type { Keyboard } from './types';

if (hasScreen) {
  pressByKeys();
  returnFocus();
}

const shown = createListeners<void>();
const hidden = createListeners<void>();
let isShown = false;
onReset(() => {
  isShown = false;
});

function set(next: boolean) {
  if (next === isShown) return;
  isShown = next;
  (next ? shown : hidden).emit();
}

export const keyboard: Keyboard = {
  onShown: shown.subscribe,
  onHidden: hidden.subscribe,
  dismiss() {
    if (hasScreen) leaveField();
    set(false);
  },
  dismissMode: 'none',
  keepFocus(button) {
    if (hasScreen) keepFocus(button);
  },
  catchFocus(element) {
    if (hasScreen) catchFocus(element);
  },
};

export const keyboardControls = controls('keyboard', {
  show: () => set(true),
  hide: () => set(false),
  isShown: () => isShown,
});
