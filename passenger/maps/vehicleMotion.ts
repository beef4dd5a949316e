import { type Coordinates, metersBetween, placeOf } from '@/domain/coordinates';
import type { TrackedUnit } from '@/domain/corridors';

import { startGlide } from './glides';
import {
  demoRestart,
  LEAST_MOVE_METERS,
  motionBearing,
  motionDuration,
  reportedBearing,
} from './motionRules';

export type MovingUnit = Pick<TrackedUnit, 'lat' | 'lng'> &
  Partial<Pick<TrackedUnit, 'lastSeenAt' | 'heading'>> & {
    /** Demo runs only: how far the vehicle is on its lap. */
    demoOffsetMeters?: number;
  };

type Show = (position: Coordinates, heading: number, isLast: boolean) => void;

/** Follows one vehicle from report to report and shows where it is in between. */
export function createVehicleMotion(unit: MovingUnit, show: Show) {
  let shown = placeOf(unit);
  let target = shown;
  let heading = reportedBearing(unit.heading);
  let { lastSeenAt, demoOffsetMeters } = unit;
  let fixAt = performance.now();
  let stop = () => {};

  const showAt = (position: Coordinates, isLast: boolean) => {
    shown = position;
    show(position, heading, isLast);
  };

  return {
    shown: () => shown,
    heading: () => heading,
    stop: () => stop(),

    report(next: MovingUnit): void {
      if (!Number.isFinite(next.lat) || !Number.isFinite(next.lng)) return;
      const now = performance.now();
      const place = placeOf(next);
      const meters = metersBetween(target, place);
      const isRestart = demoRestart(demoOffsetMeters, next.demoOffsetMeters);
      demoOffsetMeters = next.demoOffsetMeters;

      const isNews = next.lastSeenAt && next.lastSeenAt !== lastSeenAt;
      if (meters < LEAST_MOVE_METERS && !isRestart) {
        if (isNews) [lastSeenAt, fixAt] = [next.lastSeenAt, now];
        return;
      }
      lastSeenAt = next.lastSeenAt;
      const durationMs = isRestart ? 0 : motionDuration(now - fixAt, meters);
      const bearing = motionBearing(target, place, heading, meters);
      heading = durationMs > 0 ? bearing : reportedBearing(next.heading, bearing);
      [target, fixAt] = [place, now];
      stop();
      if (durationMs > 0) stop = startGlide(shown, place, durationMs, showAt);
      else showAt(place, true);
    },
  };
}
