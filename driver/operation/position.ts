import { serviceNow } from '@/core/api/serviceTime';
import { tell } from '@/core/api/tell';
import { readPosition, watchReadings } from '@/core/location/watchReadings';
import { follow } from '@/core/tools/follow';
import { openPage } from '@/device/open-page';
import { activePassengers } from '@/driver/journey/figures';
import { unitPath } from '@/driver/journey/unitPath';

import type { ActionTools } from './actionTools';
import { isMoving, isStandingSpeed } from './gate';
import { type OperationFix, type OperationState } from './state';

const BEAT_MS = 15_000;
const OTHER_POSTED_MS = 12_000;
const NEEDS_READING_MS = 10_000;
const OLDEST_SENT_MS = 25_000;
const AHEAD_MS = 2000;
const CHECK_MS = 1000;
const LASTS_MS = 3000;
/**
 * A moving phone reports its position every second. If nothing has come for this long, it has
 * probably stopped.
 */
const PARKED_AFTER_MS = 2000;
/**
 * While the phone stands still, its position is read again after this time, before the last reading
 * is too old for dealing with passengers.
 */
const RENEWED_AFTER_MS = 30_000;

/**
 * Keeps `isDriving` up to date. In slow traffic, the unit starts and stops every few seconds, so a
 * change counts only after three seconds. The phone's first reading counts at once, and so does the
 * service's until then. Otherwise an offer could appear for a moment and catch a tap.
 */
export function followDriving({ store, set }: ActionTools): () => void {
  let isSeen = false;
  return follow(
    store,
    (state) => [state.fix || state.operation ? isMoving(state) : null, state.fix !== null] as const,
    ([isDriving, isOwn]) => {
      if (isDriving === null) return undefined;
      if (!isSeen) {
        isSeen = isOwn;
        set({ isDriving });
        return undefined;
      }
      const timer = setTimeout(() => set({ isDriving }), LASTS_MS);
      return () => clearTimeout(timer);
    },
  );
}

/**
 * Follows the phone's position while the unit is at work, keeps sending it to the service, and keeps
 * the screen on. This continues during a break while there are passengers. The position is also read
 * while the tools or unpaid trips are open, since the driver must stand still to confirm late
 * payments.
 */
export function followPosition(tools: ActionTools): () => void {
  const { store, set, services, unitId } = tools;
  const ends = [
    // Drivers look at the map for a long time without touching the phone.
    follow(store, isFollowed, (isWanted) =>
      isWanted ? openPage.keepAwake(() => undefined) : undefined,
    ),
    // Keep one watch for as long as it is needed. Starting another one may ask the driver to turn
    // on location.
    follow(store, needsPosition, (isNeeded) =>
      isNeeded ? watchReadings((fix) => set({ fix })) : undefined,
    ),
    follow(
      store,
      (state) => [isFollowed(state), needsPosition(state), state.online] as const,
      ([isOnMaps, isNeeded]) => {
        if (!isNeeded) return undefined;
        const takeReading = createReading(tools);
        const stops = [
          noticeParking(tools, takeReading),
          ...(isOnMaps ? [beat(tools, takeReading), services.keepTracking(unitId)] : []),
        ];
        return () => stops.forEach((stop) => stop());
      },
    ),
  ];
  return () => ends.forEach((end) => end());
}

const isFollowed = ({ operation, journey }: OperationState): boolean =>
  operation?.unit.status === 'ACTIVE' || activePassengers({ journey }).length > 0;

function needsPosition(state: OperationState): boolean {
  const { sheet } = state;
  return isFollowed(state) || sheet === 'tools' || sheet === 'unpaid';
}

type TakeReading = () => Promise<OperationFix | null>;

/**
 * Creates a function that reads the phone's position. It also resolves to null while another reading
 * is running.
 */
function createReading({ get, set }: ActionTools): TakeReading {
  let isReading = false;
  return async () => {
    if (isReading) return null;
    isReading = true;
    try {
      const fix = await readPosition();
      const known = get().fix;
      if (fix && (!known || ageOf(fix) <= ageOf(known))) set({ fix });
      return fix;
    } finally {
      isReading = false;
    }
  };
}

/**
 * Reads the position again when updates stop coming. A phone that has stopped moving sends no more
 * of them, so the last one still says "moving", and the driver would wait at the kerb for the
 * buttons to work.
 */
function noticeParking({ get }: ActionTools, takeReading: TakeReading): () => void {
  const timer = setInterval(() => {
    const { fix } = get();
    if (!fix) return;
    const isStanding = fix.speed !== undefined && isStandingSpeed(fix.speed);
    if (ageOf(fix) < (isStanding ? RENEWED_AFTER_MS : PARKED_AFTER_MS)) return;
    takeReading().catch(() => undefined);
  }, CHECK_MS);
  return () => clearInterval(timer);
}

function beat({ unitId, services, get }: ActionTools, takeReading: TakeReading): () => void {
  let isWanted = true;

  async function send() {
    if (!get().online || (await services.hasRecentPublish(OTHER_POSTED_MS))) return;
    const known = get().fix ?? lastSeen(get());
    const fix = known && ageOf(known) <= NEEDS_READING_MS ? known : await takeReading();
    if (!fix || !isWanted || ageOf(fix) > OLDEST_SENT_MS) return;
    const { lat, lng, speed = 0, heading = 0, accuracy, capturedAt } = fix;
    const sent = { lat, lng, speed, heading, accuracy, capturedAt };
    await tell(unitPath(unitId, 'heartbeat'), sent);
  }

  // If a heartbeat fails, the next one makes up for it.
  const next = () => void send().catch(() => undefined);
  next();
  const timer = setInterval(next, BEAT_MS);
  return () => {
    isWanted = false;
    clearInterval(timer);
  };
}

/**
 * The age of a reading in milliseconds. If the phone's clock was set forward, readings have a
 * future time until the service's next answer. They say nothing about now, so their age is
 * infinite.
 */
function ageOf({ capturedAt }: OperationFix): number {
  const age = serviceNow() - Date.parse(capturedAt);
  return age < -AHEAD_MS ? Infinity : age;
}

function lastSeen({ operation }: OperationState): OperationFix | null {
  const { lat, lng, speed, heading, lastSeenAt } = operation?.unit ?? {};
  if (lat == null || lng == null || !lastSeenAt) return null;
  return { lat, lng, speed, heading, capturedAt: lastSeenAt };
}
