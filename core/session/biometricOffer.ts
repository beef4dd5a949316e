import { agreesTo } from '@/core/tools/agreesTo';
import type { SystemAlert } from '@/device/system-alert/types';

/** Asks after a sign-in with a password. `show` opens the alert, by default the system's own. */
export const askToEnableBiometrics = (label: string, show?: SystemAlert['show']) =>
  agreesTo(
    `Activa ${label}`,
    'La próxima vez podrás entrar sin escribir tu contraseña. Kelto no guardará tu contraseña.',
    { no: 'Ahora no', yes: 'Activar' },
    show,
  );

const CANCEL_CODES = ['user_cancel', 'app_cancel', 'system_cancel', 'user_fallback'];

/** The biometric prompt was cancelled, which isn't an error to report. */
export const isBiometricCancel = (error: unknown): boolean =>
  CANCEL_CODES.includes(String((error as { code?: unknown } | null)?.code));
