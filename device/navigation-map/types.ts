import type { StyleProp, ViewStyle } from 'react-native';

import type { CameraPosition, MapSource } from '@/device/map/types';
import type { Coordinates } from '@/domain/coordinates';

/** A marker that is added with the id of another one replaces it; so does a line. */
export interface MapMarker {
  id: string;
  position: Coordinates;
  title?: string;
  snippet?: string;
  /** Degrees clockwise from north. */
  rotation?: number;
  /**
   * A picture in the app's package. It lies flat on the map, with its centre on the position, and
   * turns with the map.
   */
  picture?: string;
  zIndex: number;
}

export interface MapLine {
  id: string;
  points: readonly Coordinates[];
  width: number;
  /** "#246BFD", or 32 bits with the alpha first. */
  color: string | number;
  zIndex: number;
}

export interface MapController {
  clear(): Promise<void>;
  /** Resolves to the id that the map now uses for the marker. */
  addMarker(marker: MapMarker): Promise<string | undefined>;
  removeMarker(id: string): Promise<void>;
  markerIds(): Promise<string[]>;
  addLine(line: MapLine): Promise<void>;
  removeLine(id: string): Promise<void>;
  lineIds(): Promise<string[]>;
  camera(): Promise<CameraPosition>;
  moveCamera(position: CameraPosition): Promise<void>;
}

/** Commands for the map's turn-by-turn guidance. */
export interface GuidanceController {
  /** Makes the camera follow the vehicle, seen from above, with the road ahead at the top. */
  follow(zoom: number): Promise<void>;
  setGuidanceShown(isShown: boolean): Promise<void>;
}

interface AnyMapProps {
  source: MapSource;
  style?: StyleProp<ViewStyle>;
  /** Styling rules of the provider, as text. */
  mapStyle?: string;
  /** Whether the map shows its own dot at the phone's position. */
  showsPosition?: boolean;
  onController: (controller: MapController) => void;
  /** Gets the reason why there is no map. Only browsers can lack one. */
  onFailure?: (reason: string) => void;
}

export interface PlainMapProps extends AnyMapProps {
  initialCamera?: CameraPosition;
  showsPositionButton?: boolean;
  showsToolbar?: boolean;
  scrolls?: boolean;
  zooms?: boolean;
}

export interface GuidedMapProps extends AnyMapProps {
  isDark: boolean;
  /** How much of the map is covered at each edge, in points. */
  insets: { top: number; right: number; bottom: number; left: number };
  /** Whether the map shows its own button to follow the vehicle again. */
  showsRecenter: boolean;
  onRecenter: () => void;
  onReady: () => void;
  onMarkerPress: (id: string) => void;
  onGuidance: (controller: GuidanceController) => void;
}

/** Converts a colour to text, since the navigation SDK misreads numbers. */
export function colorText(color: string | number): string {
  if (typeof color === 'string') return color;
  const argb = (color >>> 0).toString(16).padStart(8, '0');
  return `#${argb.slice(2)}${argb.slice(0, 2)}`;
}
