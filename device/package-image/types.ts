import type { ImageURISource } from 'react-native';

/** Pictures in the app's own package, which show without being loaded by the script first. */
export interface PackageImage {
  /** Null where there is no such package. */
  source(name: string): ImageURISource | null;
}
