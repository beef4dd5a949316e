import { Children, isValidElement, type ReactNode, useEffect, useMemo, useState } from 'react';
import { type StyleProp, Text, View, type ViewStyle } from 'react-native';

import { MAP_SOURCE } from '@/core/settings';
import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { texts } from '@/core/ui/texts';
import type { MapStyleRule } from '@/device/map/types';
import { PlainMap } from '@/device/navigation-map';
import type { MapController } from '@/device/navigation-map/types';

import {
  argbFromHex,
  cameraOf,
  type LoosePoint,
  type LooseRegion,
  toCoordinate,
  validCoordinate,
} from './camera';

export { PROVIDER_GOOGLE } from '@/device/map/types';

interface MarkerProps {
  coordinate: LoosePoint;
  identifier?: string;
  title?: string;
  description?: string;
  rotation?: number;
}

interface PolylineProps {
  coordinates?: readonly LoosePoint[];
  strokeWidth?: number;
  /** Like "#2563EB", or with the alpha first: "#802563EB". */
  strokeColor?: string;
}

/** These two components draw nothing themselves: the map reads their props. */
export const Marker: (props: MarkerProps) => ReactNode = () => null;
export const Polyline: (props: PolylineProps) => ReactNode = () => null;

interface Props {
  /** Ignored, since there is only one kind of map. */
  provider?: string;
  style?: StyleProp<ViewStyle>;
  region?: LooseRegion;
  initialRegion?: LooseRegion;
  customMapStyle?: readonly MapStyleRule[];
  showsUserLocation?: boolean;
  showsMyLocationButton?: boolean;
  toolbarEnabled?: boolean;
  scrollEnabled?: boolean;
  zoomEnabled?: boolean;
  children?: ReactNode;
}

/** The driver's map without guidance: a region, lines and markers. */
export default function KeltoNativeMap({ region, initialRegion, children, ...props }: Props) {
  const { styles } = useThemed(sheet);
  const [map, setMap] = useState<MapController | null>(null);
  const [failure, setFailure] = useState('');

  const position = JSON.stringify(cameraOf(region ?? initialRegion));
  const camera = useMemo(() => position && JSON.parse(position), [position]);
  useEffect(() => {
    if (camera) map?.moveCamera(camera).catch(() => undefined);
  }, [map, camera]);

  const content = useMemo(() => contentOf(children), [children]);
  useEffect(() => {
    let isNewest = true;
    if (map) void draw(map, content, () => isNewest);
    return () => {
      isNewest = false;
    };
  }, [map, content]);

  if (failure) {
    return (
      <View {...ANNOUNCED_ERROR} style={[styles.failure, props.style]}>
        <Text style={styles.text}>{failure}</Text>
      </View>
    );
  }
  return (
    <PlainMap
      source={MAP_SOURCE}
      style={props.style}
      mapStyle={props.customMapStyle && JSON.stringify(props.customMapStyle)}
      initialCamera={camera}
      showsPosition={props.showsUserLocation}
      showsPositionButton={props.showsMyLocationButton}
      showsToolbar={props.toolbarEnabled}
      scrolls={props.scrollEnabled}
      zooms={props.zoomEnabled}
      onController={setMap}
      onFailure={setFailure}
    />
  );
}

const sheet = createThemedStyleSheet((c) => ({
  failure: { alignItems: 'center', justifyContent: 'center', padding: 24 },
  text: { ...texts.body, textAlign: 'center', color: c.muted },
}));

interface Content {
  markers: MarkerProps[];
  lines: PolylineProps[];
}

function contentOf(children: ReactNode): Content {
  const content: Content = { markers: [], lines: [] };
  for (const child of Children.toArray(children)) {
    if (isValidElement<MarkerProps>(child) && child.type === Marker) {
      content.markers.push(child.props);
    }
    if (isValidElement<PolylineProps>(child) && child.type === Polyline) {
      content.lines.push(child.props);
    }
  }
  return content;
}

/** Draws the lines and markers, and leaves out any that the map refuses. */
async function draw(map: MapController, { markers, lines }: Content, isNewest: () => boolean) {
  const attempt = async (step: () => Promise<unknown>) => {
    if (isNewest()) await step().catch(() => undefined);
  };
  await attempt(() => map.clear());
  for (const [index, { coordinates = [], strokeWidth, strokeColor }] of lines.entries()) {
    const points = coordinates.filter(validCoordinate).map(toCoordinate);
    if (points.length < 2) continue;
    await attempt(() =>
      map.addLine({
        id: `kelto-polyline-${index}`,
        points,
        width: strokeWidth || 5,
        color: argbFromHex(strokeColor),
        zIndex: 20,
      }),
    );
  }
  for (const [index, marker] of markers.entries()) {
    if (!validCoordinate(marker.coordinate)) continue;
    await attempt(() =>
      map.addMarker({
        id: marker.identifier || `kelto-marker-${index}`,
        position: toCoordinate(marker.coordinate),
        title: marker.title || undefined,
        snippet: marker.description || undefined,
        rotation: marker.rotation || 0,
        zIndex: 40 + index,
      }),
    );
  }
}
