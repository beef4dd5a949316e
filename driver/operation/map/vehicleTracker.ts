import { metersBetween } from '@/domain/coordinates';
import { BEARING_STEP_METERS, reliableBearing } from '@/driver/maps/geometry';

import {
  chooseVisualFix,
  driverVisualDuration,
  MOVED_METERS,
  sampleDriverVisual,
  type VisualFix,
  type VisualMotion,
  visualTargetChanged,
} from './visualFrame';

export type VehicleTracker = ReturnType<typeof createVehicleTracker>;

/** Calculates where to draw the vehicle, and how it glides from one position to the next. */
export function createVehicleTracker() {
  let target: VisualFix | null = null;
  let targetMs = 0;
  let bearing = 0;
  let reference: VisualFix | null = null;
  let motion: VisualMotion | null = null;
  let shown: { fix: VisualFix; heading: number } | null = null;

  function sample(nowMs: number) {
    if (!motion) return;
    const { fix, heading, isDone } = sampleDriverVisual(motion, nowMs);
    shown = { fix, heading };
    if (isDone) motion = null;
  }

  return {
    shown: () => shown,
    sample,
    /** Takes the newest positions: the screen's own, and the navigator's. */
    follow(own: VisualFix | null, navigators: VisualFix | null, nowMs: number) {
      const fix = chooseVisualFix(own, navigators, target);
      if (!fix || !visualTargetChanged(target, fix)) return;
      const meters = target ? metersBetween(target, fix) : 0;
      bearing = reliableBearing(bearing, reference, fix);
      if (!reference || metersBetween(reference, fix) >= BEARING_STEP_METERS) reference = fix;
      if (target && meters < MOVED_METERS) return;

      const durationMs = driverVisualDuration(targetMs ? nowMs - targetMs : 1000, meters);
      target = fix;
      targetMs = nowMs;
      if (!shown) {
        shown = { fix, heading: bearing };
        return;
      }
      sample(nowMs);
      motion = {
        from: shown.fix,
        to: fix,
        startMs: nowMs,
        durationMs,
        fromHeading: shown.heading,
        toHeading: bearing,
      };
    },
  };
}
