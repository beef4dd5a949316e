import { useEffect, useMemo, useRef, useState } from 'react';

import type { MapController } from '@/device/navigation-map/types';
import type { Coordinates } from '@/domain/coordinates';

import { drawCorridor } from './drawCorridor';
import { createPinWriter } from './drawPins';
import { drawVehicle } from './drawVehicle';
import { geometryKey, type MapPin, pinsKey, sdkPolylinePoints } from './pins';
import { createQueue } from './queue';
import type { VehicleTracker } from './vehicleTracker';
import { officialLineColor } from './visualFrame';

interface Drawing {
  /** Null until the map is ready. */
  map: MapController | null;
  /** Whether the navigator's session is running. */
  ready: boolean;
  positionSeen: boolean;
  routeEpoch: number;
  vehicle: VehicleTracker;
  pins: readonly MapPin[];
  corridor: readonly Coordinates[];
  color: string;
}

/** Keeps the line, the pins and the vehicle on the map. Returns whether the vehicle is shown. */
export function useDrawing({ map, ready, positionSeen, routeEpoch, vehicle, ...shown }: Drawing) {
  const [enqueue] = useState(createQueue);
  const [isVehicleShown, setVehicleShown] = useState(false);

  const writePins = useMemo(() => map && createPinWriter(map, enqueue), [map, enqueue]);
  const pins = useRef(shown.pins);
  pins.current = shown.pins;
  const key = pinsKey(shown.pins);
  useEffect(
    () => (writePins && ready && positionSeen ? writePins(pins.current, routeEpoch) : undefined),
    [writePins, ready, positionSeen, key, routeEpoch],
  );

  const line = useMemo(() => sdkPolylinePoints(shown.corridor), [shown.corridor]);
  const points = useRef(line);
  points.current = line;
  const geometry = useMemo(() => geometryKey(line), [line]);
  const color = officialLineColor(shown.color);
  useEffect(
    () => (map ? drawCorridor({ map, enqueue, points: points.current, color }) : undefined),
    [map, enqueue, geometry, color, ready, routeEpoch],
  );

  useEffect(() => {
    if (!map || !ready) return undefined;
    const stop = drawVehicle({ map, enqueue, vehicle, onShown: setVehicleShown });
    return () => {
      stop();
      setVehicleShown(false);
    };
  }, [map, ready, enqueue, vehicle]);

  return isVehicleShown;
}
