import { showKeltoAlert } from '@/core/ui/dialogs';

/** Tells a driver what has to wait until the unit's workday has ended. */
export const tellRunning = (message: string) => void showKeltoAlert(running(message));

export const running = (message: string) =>
  ({
    title: 'Recorrido en curso',
    message,
    tone: 'warning',
    icon: 'car-sport-outline',
  }) as const;
