import { serviceNow } from '@/core/api/serviceTime';
import { tell } from '@/core/api/tell';
import { readingOf, watchReadings } from '@/core/location/watchReadings';
import { follow } from '@/core/tools/follow';
import { location } from '@/device/location';
import { activePassengers } from '@/driver/journey/figures';
import { unitPath } from '@/driver/journey/unitPath';

import { isMoving, isStandingSpeed } from './gate';
import { type OperationFix, type OperationState } from './state';
import type { Work } from './work';

const BEAT_MS = 15_000;
const OTHER_POSTED_MS = 12_000;
const NEEDS_READING_MS = 10_000;
const OLDEST_SENT_MS = 25_000;
const AHEAD_MS = 2000;
const CHECK_MS = 1000;
const LASTS_MS = 3000;
/** A moving phone tells its position each second: after this long it has probably stopped. */
const PARKED_AFTER_MS = 2000;
/** A standing phone is read again before its last reading is too old to deal with passengers. */
const RENEWED_AFTER_MS = 30_000;

/**
 * Says whether the unit drives. In slow traffic it drives and stands within seconds, and the screen would
 * change with each of them: only what lasts counts. The phone's first reading is taken at once, and until
 * then the service's: an offer that shows and leaves again could catch a touch.
 */
export function followDriving({ store, set }: Work): () => void {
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
 * Follows the phone while the unit works, and keeps the service's picture of the unit alive: also in a break,
 * for those who wait for the unit or sit in it. Confirming cash and late payments also needs to know that the
 * unit stands.
 */
export function followPosition(work: Work): () => void {
  const { store, set, services, unitId } = work;
  const ends = [
    // One watch lasts for as long as it is needed: a new one may ask the driver to switch location on.
    follow(store, needsPosition, (isNeeded) =>
      isNeeded ? watchReadings((fix) => set({ fix })) : undefined,
    ),
    follow(
      store,
      (state) => [isFollowed(state), needsPosition(state), state.online] as const,
      ([isOnMaps, isNeeded]) => {
        if (!isNeeded) return undefined;
        const takeReading = createReading(work);
        const stops = [
          noticeParking(work, takeReading),
          ...(isOnMaps ? [beat(work, takeReading), services.keepTracking(unitId)] : []),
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
 * Reads the phone's position, one reading at a time: yields null while another one runs. Also null while
 * location is off, since the phone would ask the driver to switch it on, again and again.
 */
function createReading({ get, set }: Work): TakeReading {
  let isReading = false;
  return async () => {
    if (isReading) return null;
    isReading = true;
    try {
      if (!(await location.foregroundPermission()).granted) return null;
      if (!(await location.servicesEnabled())) return null;
      const fix = readingOf(await location.currentFix('high'));
      const known = get().fix;
      if (fix && (!known || ageOf(fix) <= ageOf(known))) set({ fix });
      return fix;
    } finally {
      isReading = false;
    }
  };
}

/**
 * A phone that stands sends nothing more, and its last word was "moving": without a look of our own the
 * driver would wait at the kerb for buttons that can be pressed.
 */
function noticeParking({ get }: Work, takeReading: TakeReading): () => void {
  const timer = setInterval(() => {
    const { fix } = get();
    if (!fix) return;
    const isStanding = fix.speed !== undefined && isStandingSpeed(fix.speed);
    if (ageOf(fix) < (isStanding ? RENEWED_AFTER_MS : PARKED_AFTER_MS)) return;
    takeReading().catch(() => undefined);
  }, CHECK_MS);
  return () => clearInterval(timer);
}

function beat({ unitId, services, get }: Work, takeReading: TakeReading): () => void {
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

  // A beat that fails is made good by the next one.
  const next = () => void send().catch(() => undefined);
  next();
  const timer = setInterval(next, BEAT_MS);
  return () => {
    isWanted = false;
    clearInterval(timer);
  };
}

/** A clock that was put forward dates readings ahead until the next answer: those say nothing of now. */
function ageOf({ capturedAt }: OperationFix): number {
  const age = serviceNow() - Date.parse(capturedAt);
  return age < -AHEAD_MS ? Infinity : age;
}

function lastSeen({ operation }: OperationState): OperationFix | null {
  const { lat, lng, speed, heading, lastSeenAt } = operation?.unit ?? {};
  if (lat == null || lng == null || !lastSeenAt) return null;
  return { lat, lng, speed, heading, capturedAt: lastSeenAt };
}
