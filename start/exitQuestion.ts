import { useEffect } from 'react';

import { showKeltoConfirm } from '@/core/ui/dialogs';
import { backButton } from '@/device/back-button';

const ROOT_SCREENS = new Set([
  'mode',
  'home',
  'passenger',
  'passenger/wallet',
  'passenger/routes',
  'passenger/activity',
  'passenger/profile',
]);

/** Whether the back button offers to close the app on this screen, instead of going back. */
export function isExitRootScreen(path: string): boolean {
  const segments = path.split('/').filter((segment) => segment && !/^\(.*\)$/.test(segment));
  if (segments.at(-1) === 'index') segments.pop();
  return ROOT_SCREENS.has(segments.join('/'));
}

export function useExitQuestion(path: string): void {
  useEffect(() => {
    // Register again for each path, since the handler that was registered last is called first.
    if (!isExitRootScreen(path)) return;
    let isAsking = false;
    return backButton.onPress(() => {
      if (isAsking) return;
      isAsking = true;
      void askToLeave().finally(() => {
        isAsking = false;
      });
    });
  }, [path]);
}

async function askToLeave(): Promise<void> {
  const leave = await showKeltoConfirm({
    title: '¿Salir de KELTO?',
    message: '¿Deseas cerrar la aplicación? Tu sesión permanecerá iniciada.',
    icon: 'log-out-outline',
    tone: 'info',
    cancelText: 'Seguir en KELTO',
    confirmText: 'Salir',
  });
  if (leave) backButton.exitApp();
}
