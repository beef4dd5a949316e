import { Keyboard as NativeKeyboard, type KeyboardEventName } from 'react-native';

import type { Keyboard } from './types';

const on = (event: KeyboardEventName) => (listener: () => void) => {
  const subscription = NativeKeyboard.addListener(event, () => listener());
  return () => subscription.remove();
};

export const keyboard: Keyboard = {
  onShown: on('keyboardDidShow'),
  onHidden: on('keyboardDidHide'),
  dismiss: () => NativeKeyboard.dismiss(),
  dismissMode: 'on-drag',
  keepFocus: () => undefined,
  catchFocus: () => undefined,
};
