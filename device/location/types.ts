export interface Fix {
  latitude: number;
  longitude: number;
  /** Degrees from north; null when the phone doesn't know. */
  heading: number | null;
  /** Metres per second. */
  speed: number | null;
  /** Radius of uncertainty in metres. */
  accuracy: number | null;
  /** Time of the fix, milliseconds since the epoch. */
  timestamp: number;
}

export interface LocationPermission {
  granted: boolean;
  /** False when only the phone's settings can change the answer. */
  canAskAgain: boolean;
}

export interface PositionPermission extends LocationPermission {
  /** False if the user shares only an approximate position, within a few kilometres. */
  precise: boolean;
}

export type LocationAccuracy = 'balanced' | 'high';

export interface Location {
  servicesEnabled(): Promise<boolean>;
  foregroundPermission(): Promise<PositionPermission>;
  /** Also asks users who share an approximate position for the precise one. */
  requestForegroundPermission(): Promise<PositionPermission>;
  currentFix(accuracy: LocationAccuracy): Promise<Fix>;
  /** The last fix that the phone remembers, if it is recent and accurate enough. */
  lastKnownFix(limits: { maxAgeMs: number; requiredAccuracyMeters: number }): Promise<Fix | null>;
  /** Resolves to a function that stops it. */
  watch(
    options: { accuracy: LocationAccuracy; intervalMs: number; distanceMeters: number },
    listener: (fix: Fix) => void,
  ): Promise<() => void>;
}
