import { showKeltoAlert } from '@/core/ui/dialogs';

/** For what has to wait until the unit's day has ended. */
export const tellRunning = (message: string) =>
  void showKeltoAlert({
    title: 'Recorrido en curso',
    message,
    tone: 'warning',
    icon: 'car-sport-outline',
  });
