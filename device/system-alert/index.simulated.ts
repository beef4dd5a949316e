import { hasScreen } from '@/device/page';
import { controls, onReset } from '@/device/simulated/phone';

import { openDialog } from './dialog';
import { inFront } from './inFront';
import type { AlertButton, AlertOptions, SystemAlert } from './types';

interface Shown {
  title: string;
  message: string;
  buttons: AlertButton[];
  options: AlertOptions;
  close: () => void;
}

let shown: Shown | null = null;

export const systemAlert: SystemAlert = {
  show: (...alert) => inFront(() => open(...alert)),
};

function open(
  ...[title, message = '', buttons = [], options = {}]: Parameters<SystemAlert['show']>
) {
  // Android shows one alert at a time and draws three buttons at most.
  leave()?.options.onDismiss?.();
  const alert: Shown = {
    title,
    message,
    buttons: buttons.length > 0 ? buttons.slice(0, 3) : [{ text: 'OK' }],
    options,
    close: () => undefined,
  };
  shown = alert;
  if (!hasScreen) return;
  alert.close = openDialog({
    title,
    message,
    cancelable: options.cancelable,
    buttons: alert.buttons.map((button) => ({
      ...button,
      onPress: () => systemAlertControls.press(button.text),
    })),
    onDismiss: () => systemAlertControls.dismiss(),
  });
}

function leave(): Shown | null {
  const left = shown;
  shown = null;
  left?.close();
  return left;
}

onReset(leave);

export const systemAlertControls = controls('systemAlert', {
  /** The alert on the screen, or null. */
  shown: () =>
    shown && {
      title: shown.title,
      message: shown.message,
      buttons: shown.buttons.map(({ text }) => text),
    },
  press(text: string) {
    const button = shown?.buttons.find((button) => button.text === text);
    if (!button) throw new Error(`No alert with a button "${text}" is shown.`);
    leave();
    button.onPress?.();
  },
  /** A tap beside the alert, or the back button. */
  dismiss() {
    if (!shown) throw new Error('No alert is shown.');
    if (shown.options.cancelable) leave()?.options.onDismiss?.();
  },
});
