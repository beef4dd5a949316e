import { createContext, use, useImperativeHandle, useRef, useState } from 'react';
import NativeMap, {
  type MapMarker,
  Marker as NativeMarker,
  Polyline as NativePolyline,
} from 'react-native-maps';

import type { MapProps, MarkerProps, PolylineProps } from './types';

export { PROVIDER_GOOGLE } from './types';

/** The direction that is up on the map, in degrees from north. */
const MapHeading = createContext(0);

export function MapView({ ref, onMapReady, children, ...props }: MapProps) {
  const map = useRef<NativeMap>(null);
  const [heading, setHeading] = useState(0);
  /** Whether the user has moved the map since its direction was last read. */
  const isTouched = useRef(false);
  useImperativeHandle(ref, () => ({
    animateToRegion: (region, durationMs) => map.current?.animateToRegion(region, durationMs),
    setCenter: (center) => map.current?.setCamera({ center }),
    async camera() {
      const camera = await map.current?.getCamera();
      if (!camera) throw new Error('No map');
      const { center: target, heading: bearing, pitch: tilt, zoom = 0 } = camera;
      return { target, bearing, tilt, zoom };
    },
    moveCamera({ target: center, bearing, tilt: pitch, zoom }) {
      map.current?.setCamera({ center, heading: bearing, pitch, zoom });
      setHeading(Math.round(bearing));
    },
    pointFor: (coordinate) =>
      map.current?.pointForCoordinate(coordinate) ?? Promise.reject(new Error('No map')),
  }));

  async function readHeading() {
    const camera = await map.current?.getCamera().catch(() => undefined);
    if (camera) setHeading(Math.round(camera.heading));
  }

  return (
    <NativeMap
      {...props}
      ref={map}
      mapType="standard"
      toolbarEnabled={props.toolbarEnabled ?? false}
      showsBuildings={false}
      showsIndoors={false}
      showsIndoorLevelPicker={false}
      showsPointsOfInterests={false}
      showsTraffic={false}
      onMapReady={() => onMapReady?.()}
      onRegionChangeStart={(_region, { isGesture }) => {
        if (isGesture) isTouched.current = true;
      }}
      onRegionChangeComplete={(region, { isGesture = false }) => {
        // While the map follows a vehicle, this is called 20 times a second, so only read the
        // direction if it may have changed. A gesture can turn the map. Its compass and a new
        // region put north up again. `isGesture` isn't enough: the next move of a map that follows
        // a vehicle hides the gesture before it.
        if (isTouched.current || heading !== 0) void readHeading();
        isTouched.current = false;
        props.onRegionChangeComplete?.(region, { isGesture });
      }}
    >
      <MapHeading value={heading}>{children}</MapHeading>
    </NativeMap>
  );
}

export function Marker({ ref, rotation = 0, flat = false, onPress, ...props }: MarkerProps) {
  const marker = useRef<MapMarker>(null);
  const mapHeading = use(MapHeading);
  // The library has a command to move a marker, but none to turn it. Turning needs another render,
  // which is rare.
  const [turned, setTurned] = useState({ from: rotation, to: rotation });
  if (turned.from !== rotation) setTurned({ from: rotation, to: rotation });
  useImperativeHandle(ref, () => ({
    moveTo(coordinate, heading) {
      marker.current?.setCoordinates(coordinate);
      if (heading !== undefined) {
        setTurned((last) => (last.to === heading ? last : { ...last, to: heading }));
      }
    },
    redraw: () => marker.current?.redraw(),
  }));
  return (
    <NativeMarker
      {...props}
      ref={marker}
      // Android's new renderer ignores the library's own `flat`, so turn the marker with the map
      // here.
      rotation={flat ? turned.to - mapHeading : turned.to}
      onPress={onPress && (() => onPress())}
    />
  );
}

export function Polyline(props: PolylineProps) {
  return <NativePolyline {...props} />;
}
