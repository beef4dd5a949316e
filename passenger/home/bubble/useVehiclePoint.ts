import { type RefObject, useEffect, useRef, useState } from 'react';

import type { ScreenPoint } from '@/device/map/types';
import type { HomeUnit } from '@/passenger/maps/fleet';
import type { VehiclePoint } from '@/passenger/maps/useMapCamera';

import type { Frame } from './cardPlacement';

interface Props {
  vehicle: HomeUnit;
  pointRef: RefObject<VehiclePoint | null>;
  frame: Frame;
}

const LOOK_MS = 100;
const LONGEST_WAIT_MS = 300;

type Point = ScreenPoint | null | undefined;

/**
 * Where on the map the vehicle is drawn, to within a pixel. Null if the map can't tell, undefined
 * until its first answer.
 */
export function useVehiclePoint({ vehicle, pointRef, frame }: Props) {
  const [point, setPoint] = useState<Point>();
  const latest = useRef(vehicle);
  latest.current = vehicle;

  useEffect(() => {
    let isShown = true;
    let isAsking = false;
    async function look() {
      if (isAsking) return;
      isAsking = true;
      const { id, lat, lng } = latest.current;
      const asked = pointRef.current?.(id, { latitude: lat, longitude: lng });
      const found = await Promise.resolve(asked).catch(() => null);
      isAsking = false;
      if (!isShown) return;
      const next = found && Number.isFinite(found.x) && Number.isFinite(found.y) ? found : null;
      setPoint((held) => (isSamePoint(held, next) ? held : next));
    }
    void look();
    const timer = setInterval(() => void look(), LOOK_MS);
    // If the map never answers, the card must appear anyway.
    const patience = setTimeout(() => setPoint((held) => held ?? null), LONGEST_WAIT_MS);
    return () => {
      isShown = false;
      clearInterval(timer);
      clearTimeout(patience);
    };
  }, [vehicle.id, pointRef, frame.width, frame.height]);
  return point;
}

const isSamePoint = (a: Point, b: Point) =>
  a === b || Boolean(a && b && Math.abs(a.x - b.x) < 1 && Math.abs(a.y - b.y) < 1);
