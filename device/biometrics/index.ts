import * as LocalAuthentication from 'expo-local-authentication';

import type { BiometricKind, Biometrics } from './types';

const { AuthenticationType, SecurityLevel } = LocalAuthentication;

export const biometrics: Biometrics = {
  async hardware() {
    const [present, enrolled, types, level] = await Promise.all([
      LocalAuthentication.hasHardwareAsync(),
      LocalAuthentication.isEnrolledAsync(),
      LocalAuthentication.supportedAuthenticationTypesAsync(),
      LocalAuthentication.getEnrolledLevelAsync(),
    ]);
    const kinds: BiometricKind[] = [];
    if (types.includes(AuthenticationType.FINGERPRINT)) kinds.push('fingerprint');
    if (types.includes(AuthenticationType.FACIAL_RECOGNITION)) kinds.push('face');
    return { present, enrolled, kinds, strong: level === SecurityLevel.BIOMETRIC_STRONG };
  },

  async prompt({ title, subtitle, description, cancelLabel }) {
    const answer = await LocalAuthentication.authenticateAsync({
      promptMessage: title,
      promptSubtitle: subtitle,
      promptDescription: description,
      cancelLabel,
      fallbackLabel: cancelLabel,
      biometricsSecurityLevel: 'strong',
      disableDeviceFallback: true,
      requireConfirmation: true,
    });
    return answer.success ? { success: true } : { success: false, code: answer.error };
  },
};
