import { serviceNow } from '@/core/api/serviceTime';
import { tell } from '@/core/api/tell';
import { type Reading, readingOf } from '@/core/location/watchReadings';
import { follow } from '@/core/tools/follow';
import { messageOf } from '@/core/tools/useAction';
import { openPage } from '@/device/open-page';
import type { PositionProblem } from '@/device/open-page/types';
import { distanceMeters } from '@/domain/geometry';
import { unitPath } from '@/driver/journey/unitPath';

import { isInControl, isOnDuty } from './figures';
import type { Refresh } from './refresh';
import { isFresh, MAX_FIX_AGE, timeOf, validWebFix, withSpeed } from './rules';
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

/** Follows the page's own position, and keeps the screen on for that. */
export function followPosition(store: WebStore): () => void {
  const { getState: get, setState: set } = store;

  function read(): () => void {
    let places: Reading[] = [];
    const stop = openPage.followPosition(
      (found) => {
        const reading = readingOf(found);
        const { fix: last } = get();
        // If this device's clock was set forward, positions have a future time until the service's
        // next answer. Such a position mustn't block those that follow.
        const isLastGood = validWebFix(last, serviceNow());
        if (reading && isLastGood && timeOf(reading) < timeOf(last)) return;
        const fix = reading && withSpeed(reading, places, distanceMeters);
        if (reading) {
          const since = timeOf(reading) - MAX_FIX_AGE;
          places = [...places.filter((each) => timeOf(each) >= since), reading];
        }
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
    // Once the unit is at work, the position is needed anyway.
    follow(store, isOnDuty, (isWorking) => {
      if (isWorking) set({ gpsRequested: false });
    }),
  ];
  return () => ends.forEach((end) => end());
}

export type Sender = ReturnType<typeof createSender>;

/**
 * Sends the unit's position to the service. Nothing else does that, since a browser can't work in
 * the background.
 */
export function createSender(store: WebStore, looks: Refresh) {
  const { getState: get, setState: set } = store;
  let sentAt = 0;
  let isPosting = false;

  /**
   * Sends the current position. Resolves to true if the service has accepted it and it is still
   * recent.
   */
  async function post(isWanted = () => true): Promise<boolean> {
    const { fix, unitId } = get();
    if (!validWebFix(fix, serviceNow())) return false;
    sentAt = timeOf(fix);
    let isTaken = false;
    try {
      const answer = await tell<{ accepted?: boolean } | null>(unitPath(unitId, 'location'), fix, {
        timeout: ANSWER_MS,
        once: true,
      });
      isTaken = answer?.accepted === true && validWebFix(fix, serviceNow());
      return isTaken;
    } finally {
      if (isWanted()) set({ publishedAt: isTaken ? timeOf(fix) : 0 });
    }
  }

  /** Sends each position once, and one after the other. */
  async function postNext(isWanted: () => boolean): Promise<void> {
    const { fix, loadedAt } = get();
    const isNew = fix !== null && timeOf(fix) !== sentAt;
    if (!isNew || isPosting || looks.isHeld() || !isFresh(loadedAt, serviceNow())) return;
    isPosting = true;
    const sendError = await post(isWanted).then(() => '', messageOf);
    isPosting = false;
    if (isWanted()) set({ sendError });
  }

  const followDuty = () =>
    follow(
      store,
      (state) => [isInControl(state), isOnDuty(state), state.unitId] as const,
      ([isSeen, isWorking]) => {
        if (!isSeen || !isWorking) return undefined;
        let isWanted = true;
        const next = () => void postNext(() => isWanted);
        const timer = setInterval(next, SEND_MS);
        // Send the first position, and the first one after a long action, as soon as possible.
        const leave = follow(store, ({ fix, loadedAt }) => fix !== null && loadedAt > 0, next);
        return () => {
          isWanted = false;
          clearInterval(timer);
          leave();
          set({ sendError: '' });
        };
      },
    );

  return { post, followDuty };
}
