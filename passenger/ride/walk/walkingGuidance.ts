import { createOneLoad } from '@/core/tools/oneLoad';
import type { Coordinates } from '@/domain/coordinates';
import type { DirectionsRoute } from '@/domain/directions';
import type { RideRequest } from '@/domain/rides';
import { getRideLocationResult } from '@/passenger/maps/deviceLocation';
import { isExactNow } from '@/passenger/maps/isExactNow';
import { resolvePlaceLabel } from '@/passenger/maps/resolvePlaceLabel';

import { askDirections } from '../directions';
import { shortAddress } from '../places';
import { meetingPointOf } from '../rideFacts';
import { isPickupStage, type PlannerStage } from '../stage';

export interface WalkingGuidance {
  route?: DirectionsRoute;
  /** Empty when there is no meeting point to name. */
  meetingPointLabel: string;
}

interface Walker {
  /** The passenger's last exact position during this ride, if it is recent. */
  recentFix: () => Coordinates | null | undefined;
  /** The passenger's last known position, however old it is. */
  position: () => Coordinates;
  /** Receives each exact position that the guidance has read itself. */
  onPosition: (position: Coordinates) => void;
  take: (guidance: WalkingGuidance) => void;
}

const NO_GUIDANCE: WalkingGuidance = { meetingPointLabel: '' };
const REFRESH_MS = { walking: 8000, waiting: 12_000 };
const FOR_WALK = { oldestMs: 15_000, aheadMs: 2000, vaguestMeters: 50 };

interface Walk {
  /** Whether the passenger meets the vehicle on foot. The route is then refreshed more often. */
  isWalking: boolean;
  /** Whether a screen shows the walk. Otherwise, nothing is loaded, and the last result is kept. */
  isSeen: boolean;
}

/**
 * Keeps the walking route to the meeting point, and the name of that place. Call `update` whenever
 * the ride changes. The refreshes run by themselves, and start again when something about the walk
 * has changed.
 */
export function createWalkingGuidance(walker: Walker) {
  let current = '';
  let end = () => {};

  return {
    update(
      ride: RideRequest | null | undefined,
      stage: PlannerStage,
      { isWalking, isSeen }: Walk,
    ): void {
      const meetingPoint = meetingPointOf(ride);
      const stop = ride?.matchedJourney?.stops?.find(({ type }) => type === 'PICKUP');
      const isNeeded = meetingPoint && (stage === 'SEARCHING' || isPickupStage(stage));
      const next = isNeeded
        ? JSON.stringify([ride?.id, stage, meetingPoint, stop?.label, isWalking, isSeen])
        : '';
      if (next === current) return;
      current = next;
      end();
      end = () => {};
      if (!isNeeded) return walker.take(NO_GUIDANCE);
      if (!isSeen) return;
      const label = shortAddress(stop?.label, 'Punto del trayecto');
      end = guide(walker, meetingPoint, label, isWalking ? 'walking' : 'waiting');
    },
    stop() {
      end();
      current = '';
    },
  };
}

function guide(
  walker: Walker,
  meetingPoint: Coordinates,
  stopLabel: string,
  pace: keyof typeof REFRESH_MS,
): () => void {
  const refreshes = createOneLoad();
  let isOn = true;

  async function start(): Promise<Coordinates> {
    const known = walker.recentFix();
    if (known) return known;
    const result = await getRideLocationResult();
    const found = isExactNow(result, FOR_WALK) ? result.coords : undefined;
    const newer = walker.recentFix();
    if (newer || !found) return newer ?? walker.position();
    if (isOn) walker.onPosition(found);
    return found;
  }

  async function look(): Promise<WalkingGuidance> {
    const from = await start();
    if (!isOn) return NO_GUIDANCE;
    try {
      const [route, meetingPointLabel] = await Promise.all([
        askDirections(from, meetingPoint, 'walking'),
        resolvePlaceLabel(meetingPoint, stopLabel),
      ]);
      return { route, meetingPointLabel };
    } catch {
      return { meetingPointLabel: stopLabel };
    }
  }

  const refresh = () => void refreshes.run(look, walker.take);
  refresh();
  const timer = setInterval(refresh, REFRESH_MS[pace]);
  return () => {
    isOn = false;
    clearInterval(timer);
    refreshes.drop();
  };
}
