import { NEW_PREFERENCES, type PassengerPreferences } from '@/domain/passengers';
import type { PushPermissionStatus } from '@/passenger/shell/notifications/pushRegistration';

export type Permission = PushPermissionStatus | 'checking';

type Flags = Pick<PassengerPreferences, 'alerts' | 'quiet'>;

/** What these preferences mean on this phone, given its permission for notifications. */
export function notificationStatus({ alerts, quiet }: Flags, permission: Permission) {
  if (!alerts) {
    return {
      title: 'Alertas push desactivadas',
      text: 'Los avisos seguirán guardándose en el Centro de alertas.',
      icon: 'notifications-off-outline',
      tone: 'info',
    } as const;
  }
  if (permission === 'denied') {
    return {
      title: 'Notificaciones bloqueadas por el teléfono',
      text: 'Actívalas en Ajustes para recibir avisos fuera de Kelto.',
      icon: 'warning-outline',
      tone: 'danger',
    } as const;
  }
  if (permission === 'unavailable') {
    return {
      title: 'Notificaciones no disponibles aquí',
      text: 'El Centro de alertas seguirá funcionando dentro de Kelto.',
      icon: 'phone-portrait-outline',
      tone: 'info',
    } as const;
  }
  if (permission !== 'granted') {
    return {
      title: 'Comprobando permisos',
      text: 'Kelto está verificando si puede mostrar notificaciones en este dispositivo.',
      icon: 'sync-outline',
      tone: 'info',
    } as const;
  }
  if (quiet) {
    return {
      title: 'Modo silencioso activo',
      text: 'Las alertas llegarán sin sonido ni vibración.',
      icon: 'moon-outline',
      tone: 'info',
    } as const;
  }
  return {
    title: 'Alertas activas',
    text: 'Kelto puede avisarte aunque la app esté en segundo plano.',
    icon: 'notifications-outline',
    tone: 'success',
  } as const;
}

export function savedMessage({ alerts, quiet }: Flags): string {
  if (!alerts) {
    return 'Las alertas push quedaron desactivadas. Los avisos seguirán disponibles dentro de la app.';
  }
  return quiet
    ? 'Recibirás las alertas del servicio sin sonido ni vibración.'
    : 'Recibirás las alertas importantes de Kelto.';
}

const FLAGS = Object.keys(NEW_PREFERENCES) as (keyof PassengerPreferences)[];

export const isChanged = (edited: PassengerPreferences, saved: PassengerPreferences) =>
  FLAGS.some((flag) => edited[flag] !== saved[flag]);

/** Turning alerts off turns quiet mode off, too. */
export const switched = (
  preferences: PassengerPreferences,
  flag: keyof PassengerPreferences,
  isOn: boolean,
): PassengerPreferences => ({
  ...preferences,
  [flag]: isOn,
  ...(flag === 'alerts' && !isOn && { quiet: false }),
});
