import { serviceNow } from '@/core/api/serviceTime';
import { tell } from '@/core/api/tell';
import { readingOf } from '@/core/location/watchReadings';
import { follow } from '@/core/tools/follow';
import { messageOf } from '@/core/tools/useAction';
import { openPage } from '@/device/open-page';
import type { PositionProblem } from '@/device/open-page/types';
import { distanceMeters } from '@/domain/geometry';
import { unitPath } from '@/driver/dispatch/unitPath';

import { isOnDuty } from './figures';
import type { Refresh } from './refresh';
import { isFresh, timeOf, validWebFix, withSpeed } from './rules';
import type { WebState, WebStore } from './state';

const SEND_MS = 5000;
const ANSWER_MS = 12_000;

const PROBLEMS: Record<PositionProblem, string> = {
  unsupported: 'Abre KELTO en un navegador compatible y permite el acceso a tu ubicación.',
  refused: 'Permite la ubicación en los ajustes del navegador.',
  lost: 'No se pudo obtener una ubicación precisa.',
};

const needsPosition = (state: WebState) =>
  state.focused &&
  state.profile?.approved === true &&
  state.claim === 'held' &&
  (state.gpsRequested || isOnDuty(state));

/** The page's own position, and the screen that stays on for it. */
export function followPosition(store: WebStore): () => void {
  const { getState: get, setState: set } = store;

  function read(): () => void {
    const stop = openPage.followPosition(
      (found) => {
        const reading = readingOf(found);
        const { fix: last } = get();
        if (reading && last && timeOf(reading) < timeOf(last)) return;
        const fix = reading && withSpeed(reading, last, distanceMeters);
        const isGood = validWebFix(fix, serviceNow());
        set({
          fix: isGood ? fix : null,
          gpsError: isGood ? '' : 'GPS impreciso o desactualizado.',
        });
      },
      (problem) => set({ fix: null, gpsError: PROBLEMS[problem] }),
    );
    return () => {
      stop();
      set({ fix: null });
    };
  }

  const ends = [
    follow(
      store,
      (state) => needsPosition(state) && state.visible && state.online,
      (isWanted) => (isWanted ? read() : undefined),
    ),
    follow(
      store,
      (state) => needsPosition(state) && state.visible,
      (isWanted) => {
        if (!isWanted) return undefined;
        const release = openPage.keepAwake((awake) => set({ awake }));
        return () => {
          release();
          set({ awake: false });
        };
      },
    ),
    // From then on the day itself needs the position.
    follow(store, isOnDuty, (isWorking) => {
      if (isWorking) set({ gpsRequested: false });
    }),
  ];
  return () => ends.forEach((end) => end());
}

export type Sender = ReturnType<typeof createSender>;

/** Tells the service where the unit is. Nobody else does: a browser has no background. */
export function createSender(store: WebStore, looks: Refresh) {
  const { getState: get, setState: set } = store;
  let sentAt = 0;
  let isPosting = false;

  /** Each position goes out once. True when the service has taken it. */
  async function post(isWanted = () => true): Promise<boolean> {
    const { fix, unitId } = get();
    if (isPosting || !validWebFix(fix, serviceNow()) || timeOf(fix) <= sentAt) return false;
    isPosting = true;
    sentAt = timeOf(fix);
    try {
      const answer = await tell<{ accepted?: boolean } | null>(unitPath(unitId, 'location'), fix, {
        timeout: ANSWER_MS,
        once: true,
      });
      const isTaken = answer?.accepted === true && validWebFix(fix, serviceNow());
      if (isWanted()) set({ publishedAt: isTaken ? timeOf(fix) : 0, sendError: '' });
      return isTaken;
    } catch (failure) {
      if (isWanted()) set({ publishedAt: 0, sendError: messageOf(failure) });
      return false;
    } finally {
      isPosting = false;
    }
  }

  const followDuty = () =>
    follow(
      store,
      (state) =>
        [
          state.focused && state.claim === 'held' && state.visible && state.online,
          isOnDuty(state),
          state.unitId,
          // The first position goes out as soon as it is there.
          state.fix !== null,
        ] as const,
      ([isSeen, isWorking, , hasFix]) => {
        if (!isSeen || !isWorking || !hasFix) return undefined;
        let isWanted = true;
        const next = () => {
          if (looks.isHeld() || !isFresh(get().loadedAt, serviceNow())) return;
          void post(() => isWanted);
        };
        next();
        const timer = setInterval(next, SEND_MS);
        return () => {
          isWanted = false;
          clearInterval(timer);
          set({ sendError: '' });
        };
      },
    );

  return { post, followDuty };
}
