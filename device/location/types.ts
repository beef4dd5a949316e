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

export type LocationAccuracy = 'balanced' | 'high';

export interface PostalAddress {
  street: string | null;
  streetNumber: string | null;
  district: string | null;
  city: string | null;
  subregion: string | null;
}

export interface Location {
  servicesEnabled(): Promise<boolean>;
  foregroundPermission(): Promise<LocationPermission>;
  requestForegroundPermission(): Promise<LocationPermission>;
  currentFix(accuracy: LocationAccuracy): Promise<Fix>;
  /** The last fix that the phone remembers, when it is young and accurate enough. */
  lastKnownFix(limits: { maxAgeMs: number; requiredAccuracyMeters: number }): Promise<Fix | null>;
  /** Yields the way to stop. */
  watch(
    options: { accuracy: LocationAccuracy; intervalMs: number; distanceMeters: number },
    listener: (fix: Fix) => void,
  ): Promise<() => void>;
  /** What the phone's own geocoder says of a point; empty where it has none. */
  reverseGeocode(point: { latitude: number; longitude: number }): Promise<PostalAddress[]>;
}
