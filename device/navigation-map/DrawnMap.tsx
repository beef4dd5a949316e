import { memo, useEffect, useRef, useState } from 'react';
import { Image, StyleSheet, View } from 'react-native';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';

import { MapView, Marker, Polyline } from '@/device/map';
import { cameraAhead } from '@/device/map/camera';
import type { CameraPosition, MapCommands, MapStyleRule, Region } from '@/device/map/types';

import {
  colorText,
  type GuidanceController,
  type GuidedMapProps,
  type MapController,
  type MapLine,
  type MapMarker,
  type PlainMapProps,
} from './types';

type Edges = { readonly current: Pick<GuidedMapProps['insets'], 'top' | 'bottom'> };

/**
 * Draws the navigator's maps on the device's usual map. Phones use only the plain one from here,
 * and devices without a navigator use both.
 */

function createDrawing(map: { current: MapCommands | null }, edges: Edges) {
  const store = createStore<{ markers: readonly MapMarker[]; lines: readonly MapLine[] }>(() => ({
    markers: [],
    lines: [],
  }));
  const { getState, setState } = store;
  let followZoom: number | null = null;
  /**
   * How far the centre of the map's free part is below the centre of the whole map. Cameras look at
   * the former.
   */
  const offMiddle = () => (edges.current.top - edges.current.bottom) / 2;

  const put = <Item extends { id: string }>(items: readonly Item[], item: Item) =>
    items.some(({ id }) => id === item.id)
      ? items.map((other) => (other.id === item.id ? item : other))
      : [...items, item];
  const without = <Item extends { id: string }>(items: readonly Item[], gone: string) =>
    items.filter(({ id }) => id !== gone);

  function followVehicle() {
    const marker = getState().markers.find(({ picture }) => picture !== undefined);
    if (followZoom === null || !marker) return;
    const { position: target, rotation: bearing = 0 } = marker;
    const camera = { target, bearing, tilt: 0, zoom: followZoom };
    map.current?.moveCamera(cameraAhead(camera, offMiddle()));
  }

  const controller: MapController = {
    clear: async () => setState({ markers: [], lines: [] }),
    async addMarker(marker) {
      setState({ markers: put(getState().markers, marker) });
      if (marker.picture !== undefined) followVehicle();
      return marker.id;
    },
    removeMarker: async (id) => setState({ markers: without(getState().markers, id) }),
    markerIds: async () => getState().markers.map(({ id }) => id),
    addLine: async (line) => setState({ lines: put(getState().lines, line) }),
    removeLine: async (id) => setState({ lines: without(getState().lines, id) }),
    lineIds: async () => getState().lines.map(({ id }) => id),
    async camera() {
      if (!map.current) throw new Error('No map');
      return cameraAhead(await map.current.camera(), -offMiddle());
    },
    async moveCamera(position) {
      followZoom = null;
      map.current?.moveCamera(cameraAhead(position, offMiddle()));
    },
  };
  const guidance: GuidanceController = {
    async follow(zoom) {
      followZoom = zoom;
      followVehicle();
    },
    async setGuidanceShown() {},
  };
  return {
    store,
    controller,
    guidance,
    followVehicle,
    letGo() {
      followZoom = null;
    },
  };
}

type Drawing = ReturnType<typeof createDrawing>;

function useDrawing(insets = { top: 0, bottom: 0 }) {
  const map = useRef<MapCommands>(null);
  const edges = useRef(insets);
  edges.current = insets;
  const [drawing] = useState(() => createDrawing(map, edges));
  return { map, drawing };
}

const rulesOf = (mapStyle: string | undefined): MapStyleRule[] | undefined =>
  mapStyle ? (JSON.parse(mapStyle) as MapStyleRule[]) : undefined;

export function PlainMap({ initialCamera, onController, ...props }: PlainMapProps) {
  const { map, drawing } = useDrawing();
  useEffect(() => onController(drawing.controller), [drawing, onController]);
  return (
    <MapView
      ref={map}
      source={props.source}
      onMapFailure={props.onFailure}
      style={props.style}
      customMapStyle={rulesOf(props.mapStyle)}
      initialRegion={initialCamera && regionAround(initialCamera)}
      scrollEnabled={props.scrolls}
      zoomEnabled={props.zooms}
      rotateEnabled={false}
      pitchEnabled={false}
      showsUserLocation={props.showsPosition}
      showsMyLocationButton={props.showsPositionButton ?? false}
      toolbarEnabled={props.showsToolbar}
      onMapReady={() => initialCamera && map.current?.moveCamera(initialCamera)}
    >
      <Drawn drawing={drawing} />
    </MapView>
  );
}

export function GuidedMap({ onController, onGuidance, onMarkerPress, ...props }: GuidedMapProps) {
  const { map, drawing } = useDrawing(props.insets);
  const { top, bottom } = props.insets;
  useEffect(() => drawing.followVehicle(), [drawing, top, bottom]);
  useEffect(() => onController(drawing.controller), [drawing, onController]);
  useEffect(() => onGuidance(drawing.guidance), [drawing, onGuidance]);
  return (
    <MapView
      ref={map}
      source={props.source}
      onMapFailure={props.onFailure}
      style={props.style}
      customMapStyle={rulesOf(props.mapStyle)}
      onMapReady={props.onReady}
      onPanDrag={drawing.letGo}
    >
      <Drawn drawing={drawing} onMarkerPress={onMarkerPress} />
    </MapView>
  );
}

/** The approximate region that a phone shows with this camera. */
function regionAround({ target, zoom }: CameraPosition): Region {
  const span = 360 / 2 ** zoom;
  return { ...target, latitudeDelta: span, longitudeDelta: span };
}

interface DrawnProps {
  drawing: Drawing;
  onMarkerPress?: (id: string) => void;
}

function Drawn({ drawing, onMarkerPress }: DrawnProps) {
  const { markers, lines } = useStore(drawing.store);
  return (
    <>
      {lines.map((line) => (
        <Line key={line.id} line={line} />
      ))}
      {markers.map((marker) => (
        <Pin key={marker.id} marker={marker} onPress={onMarkerPress} />
      ))}
    </>
  );
}

const Line = memo(function Line({ line }: { line: MapLine }) {
  const { points, width, color, zIndex } = line;
  const [first] = points;
  return (
    first && (
      <Polyline
        coordinates={points as MapLine['points'][number][]}
        strokeColor={colorText(color)}
        strokeWidth={width}
        zIndex={zIndex}
      />
    )
  );
});

interface PinProps {
  marker: MapMarker;
  onPress?: (id: string) => void;
}

const vehicle = require('@/assets/vehicles/kelto-vehicle-lime.png');
const MIDDLE = { x: 0.5, y: 0.5 };
const TIP = { x: 0.5, y: 1 };

const Pin = memo(function Pin({ marker, onPress }: PinProps) {
  const { id, position, title, snippet, rotation, picture, zIndex } = marker;
  const isVehicle = picture !== undefined;
  return (
    <Marker
      identifier={id}
      coordinate={position}
      title={title}
      description={snippet}
      rotation={rotation}
      flat={isVehicle}
      anchor={isVehicle ? MIDDLE : TIP}
      zIndex={zIndex}
      onPress={isVehicle || !onPress ? undefined : () => onPress(id)}
    >
      {isVehicle ? (
        <Image source={vehicle} style={styles.vehicle} />
      ) : (
        <View style={styles.pin}>
          <View style={styles.head}>
            <View style={styles.hole} />
          </View>
        </View>
      )}
    </Marker>
  );
});

const styles = StyleSheet.create({
  vehicle: { width: 44, height: 44 },
  pin: { width: 30, height: 32, alignItems: 'center' },
  head: {
    width: 28,
    height: 28,
    borderRadius: 14,
    borderBottomRightRadius: 2,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: '#E4383B',
    borderWidth: 2,
    borderColor: '#FFFFFF',
    transform: [{ rotate: '45deg' }],
  },
  hole: { width: 9, height: 9, borderRadius: 5, backgroundColor: '#FFFFFF' },
});
