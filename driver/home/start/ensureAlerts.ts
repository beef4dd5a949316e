/*
 * Tries to get the push token and, if that fails, offers a retry or the phone's settings.
 * `register` makes the attempt and turns a rejection into a returned value, which `ensureAlerts`
 * and `tryAgain` turn into dialogs and a boolean. One call makes two attempts at most. When the
 * result is false, the driver has already seen a dialog, so the caller can stop without a message
 * of its own.
 */
import { requireDriverPushToken } from '@/core/push/driverPush';
import { messageOf } from '@/core/tools/useAction';
import { showKeltoActions, showKeltoAlert } from '@/core/ui/dialogs';
import { haptics } from '@/device/haptics';
import { links } from '@/device/links';

/**
 * Registers this phone for alerts. Without them, a driver would miss passengers, so nobody may go
 * online. Reports each outcome, and returns whether the phone is registered.
 */
export async function ensureAlerts(report: (isRegistered: boolean) => void): Promise<boolean> {
  const failure = await register(report);
  if (!failure) return true;
  haptics.error();
  const choice = await showKeltoActions({
    title: 'Activa las alertas de pasajeros',
    message: messageOf(
      failure,
      'Kelto necesita las notificaciones activas para avisarte de nuevos pasajeros cuando la app esté minimizada.',
    ),
    icon: 'notifications-outline',
    actions: [
      { id: 'retry', text: 'Reintentar', icon: 'refresh-outline', role: 'primary' },
      { id: 'settings', text: 'Abrir ajustes', icon: 'settings-outline', role: 'secondary' },
      { id: 'cancel', text: 'Cancelar', icon: 'close-outline', role: 'secondary' },
    ],
  });
  if (choice === 'settings') await links.openSettings().catch(() => undefined);
  // Returns false after a visit to the settings, even if the driver allows the alerts there, so
  // the slide has to be completed again.
  return choice === 'retry' && tryAgain(report);
}

async function tryAgain(report: (isRegistered: boolean) => void): Promise<boolean> {
  // This attempt reports too, so a success here replaces the earlier false.
  const failure = await register(report);
  if (failure) {
    await showKeltoAlert({
      title: 'Aún no están disponibles',
      message: messageOf(failure, 'No pudimos registrar este teléfono para notificaciones push.'),
      tone: 'warning',
      icon: 'notifications-off-outline',
    });
    return false;
  }
  await showKeltoAlert({
    title: 'Alertas activadas',
    message: 'Este teléfono ya puede recibir pasajeros con Kelto minimizada.',
    tone: 'success',
    icon: 'notifications-circle-outline',
  });
  return true;
}

/** Returns the failure, or null. */
async function register(report: (isRegistered: boolean) => void): Promise<unknown> {
  try {
    await requireDriverPushToken();
    report(true);
    return null;
  } catch (failure) {
    report(false);
    // A rejection with null or undefined would otherwise look like a success to the callers.
    return failure ?? new Error();
  }
}
