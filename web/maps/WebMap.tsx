import { type ReactNode, useEffect, useRef, useState } from 'react';

import type { MapCommands, Region } from '@/device/map/types';
import type { Point } from '@/domain/geometry';
import { anchoredCenter } from '@/driver/maps/geometry';

import { MapFrame } from './MapFrame';

interface Props {
  center: Point;
  zoom: number;
  /** The direction that is up on the map, in degrees from north. */
  heading?: number;
  /** Whether the map follows `center`. Otherwise it stays where the driver has moved it. */
  follow?: boolean;
  /**
   * Where `center` is shown, as a share of the map's height from the top. Above 0.5, more of the
   * road ahead is visible.
   */
  anchor?: number;
  onExplore?: () => void;
  /** Reports whether the map can turn. If it can't, north is up, whatever the heading. */
  onTurnable?: (canTurn: boolean) => void;
  /** Reports whether there is a map to look at. */
  onReady?: (isReady: boolean) => void;
  children?: ReactNode;
}

const SPAN = 0.04;

/** The driver's map in a browser. It follows a place until the driver moves it. */
export function WebMap({
  center,
  zoom,
  heading = 0,
  follow = true,
  anchor = 0.5,
  ...props
}: Props) {
  const { onExplore, onReady, onTurnable, children } = props;
  const map = useRef<MapCommands>(null);
  const [isDrawn, setDrawn] = useState(false);
  const [height, setHeight] = useState(0);
  const [hasFailed, setFailed] = useState(false);
  const [turns, setTurns] = useState(false);
  const canTurn = turns && !hasFailed;
  const up = canTurn ? heading : 0;
  const [first] = useState<Region>(() => ({
    latitude: center.lat,
    longitude: center.lng,
    latitudeDelta: SPAN,
    longitudeDelta: SPAN,
  }));

  const { lat, lng } = center;
  useEffect(() => {
    if (!isDrawn || !follow) return;
    const place = { latitude: lat, longitude: lng };
    const target = anchoredCenter(place, zoom, height, anchor, up);
    map.current?.moveCamera({ target, zoom, bearing: up, tilt: 0 });
  }, [isDrawn, follow, lat, lng, zoom, height, anchor, up]);

  const tell = useRef({ onReady, onTurnable });
  tell.current = { onReady, onTurnable };
  useEffect(() => {
    tell.current.onTurnable?.(canTurn);
  }, [canTurn]);
  const isReady = isDrawn && !hasFailed;
  useEffect(() => {
    tell.current.onReady?.(isReady);
    return () => tell.current.onReady?.(false);
  }, [isReady]);

  return (
    <MapFrame
      ref={map}
      initialRegion={first}
      zoomEnabled={!follow}
      turnable
      onTurnable={setTurns}
      onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
      onMapReady={() => setDrawn(true)}
      onMapFailure={() => setFailed(true)}
      onPanDrag={onExplore}
      onRegionChangeComplete={(_region, { isGesture }) => isGesture && onExplore?.()}
    >
      {children}
    </MapFrame>
  );
}
