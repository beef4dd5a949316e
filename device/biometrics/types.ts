export type BiometricKind = 'fingerprint' | 'face';

export interface BiometricHardware {
  present: boolean;
  enrolled: boolean;
  kinds: BiometricKind[];
  /** Whether the enrolled fingerprint or face meets the system's strong class. */
  strong: boolean;
}

export interface BiometricPrompt {
  title: string;
  subtitle: string;
  description: string;
  /** Label of the button that leaves the prompt. */
  cancelLabel: string;
}

/** `code` is the system's code for the failure, such as "user_cancel" or "lockout". */
export type BiometricAnswer = { success: true } | { success: false; code: string };

export interface Biometrics {
  hardware(): Promise<BiometricHardware>;
  /**
   * Accepts only the strong class and not the phone's PIN. A recognised face must be confirmed with
   * a tap.
   */
  prompt(prompt: BiometricPrompt): Promise<BiometricAnswer>;
}
