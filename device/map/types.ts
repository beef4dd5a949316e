import type { ReactNode, Ref } from 'react';
import type { StyleProp, ViewProps, ViewStyle } from 'react-native';

import type { Coordinates } from '@/domain/coordinates';

export interface Region extends Coordinates {
  latitudeDelta: number;
  longitudeDelta: number;
}

export interface ScreenPoint {
  x: number;
  y: number;
}

/** One rule of the provider's styling language. */
export interface MapStyleRule {
  featureType?: string;
  elementType?: string;
  stylers: ({ color: string } | { visibility: 'off' })[];
}

/** Where browsers load their map from. Phones have theirs in the app. */
export interface MapSource {
  url: string;
  key: string;
}

export interface CameraPosition {
  target: Coordinates;
  /** The direction that is up on the map, in degrees from north. */
  bearing: number;
  tilt: number;
  zoom: number;
}

export interface MapCommands {
  /** Shows the whole region. */
  animateToRegion(region: Region, durationMs: number): void;
  /** Moves only the middle: zoom, tilt and heading stay. */
  setCenter(center: Coordinates): void;
  /** Rejects while there is no map. */
  camera(): Promise<CameraPosition>;
  moveCamera(position: CameraPosition): void;
  /** Where on the map's view a place is drawn; rejects while there is no map. */
  pointFor(coordinate: Coordinates): Promise<ScreenPoint>;
}

export interface MapProps {
  ref?: Ref<MapCommands>;
  source: MapSource;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
  /** The provider that draws on phones. */
  provider?: typeof PROVIDER_GOOGLE;
  customMapStyle?: MapStyleRule[];
  region?: Region;
  initialRegion?: Region;
  mapPadding?: { top: number; right: number; bottom: number; left: number };
  scrollEnabled?: boolean;
  zoomEnabled?: boolean;
  rotateEnabled?: boolean;
  /** Whether the app turns the map. Not all browsers can draw such a map: see `onTurnable`. */
  turnable?: boolean;
  /**
   * Whether a `turnable` map starts in dark colours. The provider's ignores `customMapStyle`, and
   * can't change its colours later.
   */
  isDark?: boolean;
  pitchEnabled?: boolean;
  showsUserLocation?: boolean;
  showsMyLocationButton?: boolean;
  /** The phone's own buttons that lead to another map app. */
  toolbarEnabled?: boolean;
  accessibilityLabel?: string;
  onMapReady?: () => void;
  /** Reports whether a `turnable` map can turn here. Only browsers call it. */
  onTurnable?: (canTurn: boolean) => void;
  /**
   * Called when the map has stopped moving. `isGesture` means that the user moved it, not the app.
   */
  onRegionChangeComplete?: (region: Region, details: { isGesture: boolean }) => void;
  /** Called while a finger drags the map. */
  onPanDrag?: () => void;
  onPress?: () => void;
  onLayout?: ViewProps['onLayout'];
  /** Gets the reason why there is no map. Only browsers can lack one. */
  onMapFailure?: (reason: string) => void;
}

export interface MarkerCommands {
  /** Moves the marker without rendering any component again. */
  moveTo(coordinate: Coordinates, rotation?: number): void;
  /** Takes a new picture of the marker's content, for maps that show only a picture of it. */
  redraw(): void;
}

export interface MarkerProps {
  ref?: Ref<MarkerCommands>;
  /** A value that stays the same doesn't undo what `moveTo` has done. */
  coordinate: Coordinates;
  /** Degrees clockwise from north. */
  rotation?: number;
  /** Whether the marker lies flat on the map and turns with it. */
  flat?: boolean;
  /** The point of the content that is placed on `coordinate`. 0, 0 is its upper left corner. */
  anchor?: ScreenPoint;
  zIndex?: number;
  identifier?: string;
  /** Opens the map's own callout. */
  title?: string;
  /** What screen readers say, even without a callout. */
  accessibilityLabel?: string;
  description?: string;
  /** A picture in the app's package, instead of children. */
  image?: { uri?: string };
  tracksViewChanges?: boolean;
  onPress?: () => void;
  children?: ReactNode;
}

export interface PolylineProps {
  coordinates: Coordinates[];
  strokeColor?: string;
  strokeWidth?: number;
  lineDashPattern?: number[];
  zIndex?: number;
}

export const PROVIDER_GOOGLE = 'google';
