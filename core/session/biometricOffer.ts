import { systemAlert } from '@/device/system-alert';

/** Asks after a sign-in with a password. Dismissing the question counts as "no". */
export function askToEnableBiometrics(label: string): Promise<boolean> {
  return new Promise((resolve) => {
    systemAlert.show(
      `Activa ${label}`,
      'La próxima vez podrás entrar sin escribir tu contraseña. Kelto no guardará tu contraseña.',
      [
        { text: 'Ahora no', style: 'cancel', onPress: () => resolve(false) },
        { text: 'Activar', onPress: () => resolve(true) },
      ],
      { cancelable: true, onDismiss: () => resolve(false) },
    );
  });
}

const CANCEL_CODES = ['user_cancel', 'app_cancel', 'system_cancel', 'user_fallback'];

/** The biometric prompt was cancelled, which isn't an error to report. */
export const isBiometricCancel = (error: unknown): boolean =>
  CANCEL_CODES.includes(String((error as { code?: unknown } | null)?.code));
