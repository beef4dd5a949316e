import { useImperativeHandle, useRef, useState } from 'react';
import NativeMap, {
  Marker as NativeMarker,
  Polyline as NativePolyline,
  type MapMarker,
} from 'react-native-maps';

import type { MapProps, MarkerProps, PolylineProps } from './types';

export { PROVIDER_GOOGLE } from './types';

export function MapView({ ref, onMapReady, ...props }: MapProps) {
  const map = useRef<NativeMap>(null);
  useImperativeHandle(ref, () => ({
    animateToRegion: (region, durationMs) => map.current?.animateToRegion(region, durationMs),
    setCenter: (center) => map.current?.setCamera({ center }),
    pointFor: (coordinate) =>
      map.current?.pointForCoordinate(coordinate) ?? Promise.reject(new Error('No map')),
  }));
  return (
    <NativeMap
      {...props}
      ref={map}
      mapType="standard"
      toolbarEnabled={false}
      showsBuildings={false}
      showsIndoors={false}
      showsIndoorLevelPicker={false}
      showsPointsOfInterests={false}
      showsTraffic={false}
      onMapReady={() => onMapReady?.()}
      onRegionChangeComplete={(region, { isGesture = false }) =>
        props.onRegionChangeComplete?.(region, { isGesture })
      }
    />
  );
}

export function Marker({ ref, rotation = 0, onPress, ...props }: MarkerProps) {
  const marker = useRef<MapMarker>(null);
  // The library has a command for the place and none for the direction, which changes seldom.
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
      rotation={turned.to}
      onPress={onPress && (() => onPress())}
    />
  );
}

export function Polyline(props: PolylineProps) {
  return <NativePolyline {...props} />;
}
