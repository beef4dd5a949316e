import { openDialog } from './dialog';
import type { SystemAlert } from './types';

export const systemAlert: SystemAlert = {
  show(title, message, buttons = [], options = {}) {
    openDialog({
      title,
      message,
      buttons: buttons.length > 0 ? buttons : [{ text: 'OK' }],
      cancelable: options.cancelable,
      onDismiss: options.onDismiss,
    });
  },
};
