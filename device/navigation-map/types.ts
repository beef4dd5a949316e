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
  /** A picture in the app's package that lies on the map around its middle, and turns with it. */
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
  /** Answers the id by which the map knows the marker now. */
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
  /** The camera goes with the vehicle, seen from above, with the road ahead at the top. */
  follow(zoom: number): Promise<void>;
  setGuidanceShown(isShown: boolean): Promise<void>;
}

interface AnyMapProps {
  source: MapSource;
  style?: StyleProp<ViewStyle>;
  /** Styling rules of the provider, as text. */
  mapStyle?: string;
  /** The map's own dot where the phone is. */
  showsPosition?: boolean;
  onController: (controller: MapController) => void;
  /** Told why there is no map. Only browsers can lack one. */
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
  /** What lies over the map's edges, in points. */
  insets: { top: number; right: number; bottom: number; left: number };
  /** The map's own button that follows the vehicle again. */
  showsRecenter: boolean;
  onRecenter: () => void;
  onReady: () => void;
  onMarkerPress: (id: string) => void;
  onGuidance: (controller: GuidanceController) => void;
}

/** The navigation SDK misreads colours that come as numbers. */
export function colorText(color: string | number): string {
  if (typeof color === 'string') return color;
  const argb = (color >>> 0).toString(16).padStart(8, '0');
  return `#${argb.slice(2)}${argb.slice(0, 2)}`;
}
