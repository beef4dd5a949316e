export interface AlertButton {
  text: string;
  style?: 'default' | 'cancel' | 'destructive';
  onPress?: () => void;
}

export interface AlertOptions {
  /** Whether a tap beside the alert or the back button closes it. */
  cancelable?: boolean;
  onDismiss?: () => void;
}

/**
 * The system's own alert, shown as soon as the app is in front. If no buttons are given, it gets
 * one that closes it.
 */
export interface SystemAlert {
  show(title: string, message?: string, buttons?: AlertButton[], options?: AlertOptions): void;
}
