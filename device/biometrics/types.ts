export type BiometricKind = 'fingerprint' | 'face';

export interface BiometricHardware {
  present: boolean;
  enrolled: boolean;
  kinds: BiometricKind[];
  /** Whether what is enrolled meets the strong class of the system. */
  strong: boolean;
}

export interface BiometricPrompt {
  title: string;
  subtitle: string;
  description: string;
  /** Label of the button that leaves the prompt. */
  cancelLabel: string;
}

/** `code` is the system's word for the failure, such as "user_cancel" or "lockout". */
export type BiometricAnswer = { success: true } | { success: false; code: string };

export interface Biometrics {
  hardware(): Promise<BiometricHardware>;
  /** Strong class only, a match must be confirmed, and the phone's PIN does not count. */
  prompt(prompt: BiometricPrompt): Promise<BiometricAnswer>;
}
