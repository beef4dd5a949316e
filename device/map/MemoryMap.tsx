import { useEffect, useImperativeHandle, useRef } from 'react';
import { View } from 'react-native';

import { controls, onReset } from '@/device/simulated/phone';

import type { CameraPosition, MapProps, MarkerProps, PolylineProps, Region } from './types';

interface Shown {
  region: Region | null;
  /** How long the last move of the camera took. */
  movedInMs: number | null;
  /** The position of the camera; null until the app has moved it. */
  camera: CameraPosition | null;
  markers: Set<MarkerProps>;
  lines: Set<PolylineProps>;
}

const nothing = (): Shown => ({
  region: null,
  movedInMs: null,
  camera: null,
  markers: new Set(),
  lines: new Set(),
});
let shown = nothing();
let map: MapProps | null = null;
onReset(() => {
  shown = nothing();
});

export function MapView(props: MapProps) {
  const { ref, children, style, region, initialRegion, onLayout } = props;
  const latest = useRef(props);
  latest.current = props;
  useEffect(() => {
    map = latest.current;
    shown.region = latest.current.region ?? latest.current.initialRegion ?? null;
    latest.current.onMapReady?.();
    return () => {
      map = null;
    };
  }, []);
  useEffect(() => {
    map = latest.current;
  });
  useEffect(() => {
    if (region) shown.region = region;
  }, [region, initialRegion]);
  useImperativeHandle(ref, () => ({
    animateToRegion(target, durationMs) {
      shown.region = target;
      shown.movedInMs = durationMs;
    },
    setCenter(center) {
      if (shown.region) shown.region = { ...shown.region, ...center };
    },
    async camera() {
      const { latitude = 0, longitude = 0 } = shown.region ?? {};
      return shown.camera ?? { target: { latitude, longitude }, bearing: 0, tilt: 0, zoom: 13 };
    },
    moveCamera(position) {
      shown.camera = position;
    },
    pointFor: async () => ({ x: 195, y: 422 }),
  }));
  return (
    <View style={style} onLayout={onLayout}>
      {children}
    </View>
  );
}

export function Marker({ ref, children, ...props }: MarkerProps) {
  const marker = useRef<MarkerProps>(props);
  const { latitude, longitude } = props.coordinate;
  useEffect(() => {
    Object.assign(marker.current, props, {
      coordinate: marker.current.coordinate,
      rotation: marker.current.rotation,
    });
  });
  useEffect(() => {
    marker.current.coordinate = { latitude, longitude };
  }, [latitude, longitude]);
  useEffect(() => {
    marker.current.rotation = props.rotation;
  }, [props.rotation]);
  useEffect(() => {
    const { current } = marker;
    shown.markers.add(current);
    return () => void shown.markers.delete(current);
  }, []);
  useImperativeHandle(ref, () => ({
    moveTo(coordinate, rotation) {
      marker.current.coordinate = coordinate;
      if (rotation !== undefined) marker.current.rotation = rotation;
    },
    redraw() {},
  }));
  return children;
}

export function Polyline(props: PolylineProps) {
  useEffect(() => {
    shown.lines.add(props);
    return () => void shown.lines.delete(props);
  }, [props]);
  return null;
}

export const mapControls = controls('map', {
  region: () => shown.region,
  movedInMs: () => shown.movedInMs,
  camera: () => shown.camera,
  /** Turns or moves the map, as the user or one of its own controls would. */
  setCamera(change: Partial<CameraPosition>) {
    if (shown.camera) shown.camera = { ...shown.camera, ...change };
  },
  lines: () => Array.from(shown.lines),
  markers: () => Array.from(shown.markers),
  press: (title: string) =>
    Array.from(shown.markers)
      .find((marker) => marker.title === title)
      ?.onPress?.(),
  /** Swipes the map to this region, where it is still moving. */
  swipe(region: Region) {
    shown.region = region;
    map?.onPanDrag?.();
  },
  /** Drags the map until it shows this region, and lets go. */
  drag(region: Region) {
    shown.region = region;
    map?.onPanDrag?.();
    map?.onRegionChangeComplete?.(region, { isGesture: true });
  },
});
