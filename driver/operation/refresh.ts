import { replaceEqualDeep } from '@tanstack/react-query';

import { ApiError } from '@/core/api/errors';
import { read } from '@/core/api/read';
import { serviceNow } from '@/core/api/serviceTime';
import { readOfflineQueue } from '@/core/location/offlineQueue';
import { createNewest } from '@/core/tools/newest';
import { messageOf } from '@/core/tools/useAction';
import { within } from '@/core/tools/within';
import type { UnitOperation } from '@/domain/journeys';
import { createOfferList } from '@/driver/dispatch/offerNews';
import { tellWhatWaits, withSavedStatus } from '@/driver/dispatch/unitStatus';
import {
  getActiveKeltoJourney,
  getKeltoJourneyBundle,
  getKeltoJourneyCandidates,
  getKeltoRepositionGuidance,
} from '@/driver/journey/journeyInterface';
import { readJourney } from '@/driver/journey/readJourney';
import { unitPath } from '@/driver/journey/unitPath';

import type { OperationState, OperationStore } from './state';
import { speak } from './toast';

const ANSWER_WITHIN_MS = 20_000;

export interface Refresh {
  /**
   * Loads everything from the service. Earlier loads that are still running no longer count. Never
   * rejects.
   */
  refresh(silent?: boolean): Promise<void>;
  /**
   * The regular refresh. It is skipped while another one is running. With a slow connection, each
   * would otherwise replace the last one before its answer arrives.
   */
  refreshIfIdle(): Promise<void>;
  /**
   * Refreshes because the service has reported a change. A refresh that is already running finishes
   * first. With a slow connection and many events, the driver would otherwise see nothing new.
   */
  refreshForNews(): void;
  /** Changes the state ahead of the service. Answers that are still on their way don't undo it. */
  change(patch: Partial<OperationState>): void;
}

export function createRefresh(store: OperationStore): Refresh {
  const loads = createNewest();
  const noteOffers = createOfferList();
  let running = 0;
  /** Whether a refresh is running whose answer will be shown. */
  let isAwaited = () => false;
  let hasNews = false;

  async function refresh(silent = true): Promise<void> {
    const { unitId, operation } = store.getState();
    if (!unitId) return;
    const isNewest = loads.start();
    isAwaited = isNewest;
    hasNews = false;
    if (!silent && !operation) store.setState({ loading: true });
    running += 1;
    try {
      const answer = await within(
        ANSWER_WITHIN_MS,
        readAll(unitId, store.getState().autopilot),
        'No pudimos actualizar la operación.',
      );
      if (!isNewest()) return;
      if (!answer.requestsAreStale) noteOffers(answer.candidates);
      const { toast, ...shown } = store.getState();
      store.setState({
        // Keep unchanged parts as the same objects, so that their components don't render again.
        ...replaceEqualDeep(pick(shown, answer), answer),
        readAt: serviceNow(),
        online: true,
        loading: false,
        isForeign: false,
        toast: toast?.from === 'look' ? null : toast,
      });
    } catch (failure) {
      if (!isNewest()) return;
      // Without a connection, the message bar already says so.
      const { online, operation: lastGood } = store.getState();
      const isForeign = !lastGood && failure instanceof ApiError && failure.status === 404;
      if (!isForeign && (online || !lastGood)) {
        speak(store, 'look', messageOf(failure, 'No pudimos actualizar la operación.'));
      }
      store.setState({ loading: false, ...(isForeign && { isForeign }) });
    } finally {
      running -= 1;
      if (isAwaited === isNewest) {
        isAwaited = () => false;
        if (hasNews) void refresh();
      }
    }
  }

  return {
    refresh,
    refreshIfIdle: async () => {
      if (running === 0) await refresh();
    },
    refreshForNews() {
      if (isAwaited()) hasNews = true;
      else void refresh();
    },
    change(patch) {
      loads.drop();
      store.setState({ ...patch, loading: false });
    },
  };
}

/** The part of the state that `answer` replaces. */
const pick = <Answer extends object>(state: object, answer: Answer) =>
  Object.fromEntries(Object.keys(answer).map((key) => [key, Reflect.get(state, key)])) as Answer;

async function readAll(unitId: string, autopilot: boolean) {
  const isTold = await tellWhatWaits();
  const failed = () => undefined;
  const [operation, journey, candidates, bundle, guidance] = await Promise.all([
    read<UnitOperation>(unitPath(unitId, 'operation')),
    getActiveKeltoJourney(unitId),
    getKeltoJourneyCandidates(unitId).catch(failed),
    autopilot ? getKeltoJourneyBundle(unitId).catch(failed) : null,
    getKeltoRepositionGuidance(unitId).catch(failed),
  ]);
  const waiting = await readOfflineQueue();
  return {
    operation: isTold
      ? operation
      : { ...operation, unit: withSavedStatus(operation.unit, waiting) },
    journey: journey && readJourney(journey),
    candidates: candidates ?? [],
    // This screen already shows a single request by itself.
    bundle: bundle && bundle.passengerCount > 1 ? bundle : null,
    guidance: guidance?.status === 'REPOSITIONING' ? guidance : null,
    requestsAreStale: candidates === undefined || bundle === undefined,
    pendingChanges: waiting.length,
  };
}
