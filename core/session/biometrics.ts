import { BIOMETRIC_ACCOUNT_KEY, BIOMETRIC_ENABLED_KEY } from '@/core/storage/keys';
import { deleteStoredItem, getStoredItem, setStoredItem } from '@/core/storage/secureItems';
import { biometrics } from '@/device/biometrics';
import type { BiometricKind } from '@/device/biometrics/types';

interface BiometricCapability {
  /** Whether it can be used to sign in now. */
  available: boolean;
  enrolled: boolean;
  kind: 'mixed' | 'face' | 'fingerprint' | 'generic';
  /** The method's name, as used inside a sentence. */
  label: string;
  /** Text of a sign-in button. */
  actionLabel: string;
  /** Why it isn't available. */
  reason?: string;
}

export interface BiometricState extends BiometricCapability {
  /** Whether this device signs in with biometrics. */
  enabled: boolean;
  /** True until the device has been asked for the first time. */
  checking: boolean;
}

type Naming = Pick<BiometricCapability, 'kind' | 'label' | 'actionLabel'>;

const GENERIC: Naming = {
  kind: 'generic',
  label: 'biometría',
  actionLabel: 'Entrar con biometría',
};

export const UNKNOWN_BIOMETRICS: BiometricState = {
  enabled: false,
  checking: true,
  available: false,
  enrolled: false,
  ...GENERIC,
};

export async function readBiometricState(): Promise<BiometricState> {
  const [capability, enabled] = await Promise.all([
    getBiometricCapability(),
    isBiometricLoginEnabled(),
  ]);
  return { ...capability, enabled, checking: false };
}

export async function getBiometricCapability(): Promise<BiometricCapability> {
  try {
    const { present, enrolled, kinds, strong } = await biometrics.hardware();
    const naming = nameOf(kinds);
    const unavailable = (reason: string, isEnrolled: boolean) => ({
      available: false,
      enrolled: isEnrolled,
      ...naming,
      reason,
    });
    if (!present) {
      return unavailable('Este dispositivo no tiene biometría compatible.', false);
    }
    if (!enrolled) {
      return unavailable(
        'Configura primero una huella o rostro en los ajustes del teléfono.',
        false,
      );
    }
    if (!strong) {
      return unavailable(
        'La biometría configurada no cumple el nivel de seguridad requerido.',
        true,
      );
    }
    return { available: true, enrolled: true, ...naming };
  } catch {
    return {
      available: false,
      enrolled: false,
      ...GENERIC,
      reason: 'No pudimos comprobar la biometría del dispositivo.',
    };
  }
}

function nameOf(kinds: BiometricKind[]): Naming {
  const face = kinds.includes('face');
  const fingerprint = kinds.includes('fingerprint');
  if (face && fingerprint) {
    return {
      kind: 'mixed',
      label: 'huella o reconocimiento facial',
      actionLabel: 'Entrar con biometría',
    };
  }
  if (face) {
    return { kind: 'face', label: 'reconocimiento facial', actionLabel: 'Entrar con el rostro' };
  }
  if (fingerprint) {
    return { kind: 'fingerprint', label: 'huella digital', actionLabel: 'Entrar con huella' };
  }
  return GENERIC;
}

export const isBiometricLoginEnabled = async () =>
  (await getStoredItem(BIOMETRIC_ENABLED_KEY)) === '1';

export const setBiometricLoginEnabled = (on: boolean) =>
  on ? setStoredItem(BIOMETRIC_ENABLED_KEY, '1') : deleteStoredItem(BIOMETRIC_ENABLED_KEY);

export const fingerAccount = () => getStoredItem(BIOMETRIC_ACCOUNT_KEY);

/**
 * Whether biometric sign-in opens this account. It is switched on for the whole device, but mustn't
 * open the account of another person who signs in there. Older versions didn't store who had
 * switched it on: then it opens any account.
 */
export async function opensByFinger(accountId: string | undefined): Promise<boolean> {
  const owner = await fingerAccount();
  return !owner || !accountId || owner === accountId;
}

export const setFingerAccount = (accountId: string) =>
  setStoredItem(BIOMETRIC_ACCOUNT_KEY, accountId);

/** `code` is the system's reason. It shows whether the prompt was only cancelled. */
export class BiometricError extends Error {
  constructor(readonly code: string) {
    super(FAILURES[code] ?? 'No pudimos completar el ingreso biométrico.');
  }
}

const CANCELLED = 'Ingreso biométrico cancelado.';
const FAILURES: Record<string, string> = {
  user_cancel: CANCELLED,
  app_cancel: CANCELLED,
  system_cancel: CANCELLED,
  user_fallback: CANCELLED,
  not_enrolled: 'Configura una huella o rostro en los ajustes del teléfono.',
  lockout: 'La biometría está bloqueada temporalmente. Usa tu contraseña e inténtalo más tarde.',
  passcode_not_set: 'Configura un bloqueo de pantalla para poder usar la biometría.',
  not_available: 'La biometría no está disponible en este dispositivo.',
  authentication_failed: 'No pudimos confirmar tu identidad. Inténtalo nuevamente.',
};

export async function authenticateBiometric(title = 'Entrar a Kelto'): Promise<void> {
  const answer = await biometrics.prompt({
    title,
    subtitle: 'Confirma tu identidad',
    description: 'Usa la biometría registrada en este dispositivo.',
    cancelLabel: 'Usar contraseña',
  });
  if (!answer.success) throw new BiometricError(answer.code);
}
