import { replaceEqualDeep } from '@tanstack/react-query';

import { CONNECTION_TEXTS } from '@/core/api/connection';
import { read } from '@/core/api/read';
import { serviceNow } from '@/core/api/serviceTime';
import { follow } from '@/core/tools/follow';
import { createNewest } from '@/core/tools/newest';
import { messageOf } from '@/core/tools/useAction';
import { within } from '@/core/tools/within';
import type { KeltoJourney, UnitOperation } from '@/domain/journeys';
import { createOfferList } from '@/driver/dispatch/offerNews';
import { isAtWork, showAtHome } from '@/driver/dispatch/unitStatus';
import { unitsOf } from '@/driver/home/driverProfile';
import {
  getActiveKeltoJourney,
  getKeltoJourneyBundle,
  getKeltoJourneyCandidates,
  getKeltoRepositionGuidance,
} from '@/driver/journey/journeyInterface';
import { readJourney } from '@/driver/journey/readJourney';
import { unitPath } from '@/driver/journey/unitPath';
import { clearStoredWorkZone } from '@/driver/journey/workZones';

import { isInControl, isLive } from './figures';
import { isFresh, matchesWebSession, validWebFix } from './rules';
import { findStarted, forgetSession, savedSession } from './session';
import { NO_OFFERS, type WebState, type WebStore } from './state';

const LOOK_MS = 5000;
const ANSWER_WITHIN_MS = 10_000;
const NO_NEW_OFFERS =
  'No se pudieron actualizar las recomendaciones. Las paradas confirmadas siguen disponibles.';

/** Sets a time limit, so that a call that hangs doesn't block what comes after it. */
export const inTime = <Answer>(answer: Promise<Answer>) =>
  within(ANSWER_WITHIN_MS, answer, CONNECTION_TEXTS.slow);

/** Loads a unit's state, and the id of the workday that this browser has started with it. */
export async function readUnit(owner: string, unitId: string) {
  const [operation, journey, saved] = await inTime(
    Promise.all([
      read<UnitOperation>(unitPath(unitId, 'operation')),
      getActiveKeltoJourney(unitId),
      savedSession(owner, unitId),
    ]),
  );
  if (journey && journey.unitId !== unitId) throw new Error('Respuesta de jornada incompatible.');
  const isOwn = matchesWebSession(saved, operation.session?.id);
  const sessionId = (!isOwn && (await findStarted(owner, operation.unit))) || saved;
  return { operation, journey, sessionId };
}

export type Refresh = ReturnType<typeof createRefresh>;

/**
 * Keeps the unit's state up to date. Answers that were requested before an action no longer count.
 */
export function createRefresh(store: WebStore, owner: string) {
  const { getState: get, setState: set } = store;
  const looks = createNewest();
  const noteOffers = createOfferList();
  let running = 0;
  let isHeld = false;

  async function refresh(): Promise<void> {
    const { unitId } = get();
    if (!unitId) return;
    const isNewest = looks.start();
    running += 1;
    try {
      const { operation, journey, sessionId } = await readUnit(owner, unitId);
      if (!isNewest()) return;
      show(operation, isAtWork(operation.unit) ? journey : null, sessionId);
      if (mayReadOffers(get())) await readOffers(isNewest);
      else set({ ...NO_OFFERS, offersError: '' });
    } catch (failure) {
      if (!isNewest()) return;
      const lookError = messageOf(failure, 'No pudimos completar la operación.');
      set({ loadedAt: 0, ...NO_OFFERS, lookError });
    } finally {
      running -= 1;
    }
  }

  function show(operation: UnitOperation, sent: KeltoJourney | null, sessionId: string | null) {
    const shown = get();
    const { unit } = operation;
    const journey = sent && readJourney(sent);
    if (!isAtWork(unit) && sessionId) void forgetSession(owner, unit.id, sessionId);
    if (isAtWork(shown.operation?.unit) && !isAtWork(unit)) {
      // Ask again for the next workday, which may have another direction and no air conditioning.
      void clearStoredWorkZone().catch(() => undefined);
      set({ zoneId: '', airConditioning: false });
    }
    set({
      // Keep unchanged parts as the same objects, so that their components don't render again.
      operation: replaceEqualDeep(shown.operation, operation),
      journey: replaceEqualDeep(shown.journey, journey),
      sessionId: isAtWork(unit) ? sessionId : null,
      loadedAt: serviceNow(),
      lookError: '',
      profile: replaceEqualDeep(
        shown.profile,
        shown.profile && {
          ...shown.profile,
          units: unitsOf(shown.profile).map((each) =>
            each.id === unit.id ? { ...each, status: unit.status } : each,
          ),
        },
      ),
    });
    showAtHome(unit.id, unit.status);
  }

  async function readOffers(isNewest: () => boolean): Promise<void> {
    const { unitId, autopilot, ...shown } = get();
    const failed = () => undefined;
    const [candidates, bundle, guidance] = await Promise.all([
      inTime(getKeltoJourneyCandidates(unitId)).catch(failed),
      autopilot ? inTime(getKeltoJourneyBundle(unitId)).catch(failed) : null,
      inTime(getKeltoRepositionGuidance(unitId)).catch(() => null),
    ]);
    if (!isNewest() || !get().focused || !get().visible) return;
    if (candidates) noteOffers(candidates);
    set({
      candidates: replaceEqualDeep(shown.candidates, candidates ?? []),
      // The page already shows a single request by itself.
      bundle: replaceEqualDeep(shown.bundle, bundle && bundle.passengerCount > 1 ? bundle : null),
      guidance: replaceEqualDeep(shown.guidance, guidance),
      offersError: candidates && bundle !== undefined ? '' : NO_NEW_OFFERS,
    });
  }

  /** Refreshes, and resolves as soon as the unit is shown. Its offers may follow later. */
  async function refreshUnit(): Promise<void> {
    let end = () => {};
    const isShown = new Promise<void>((resolve) => {
      end = store.subscribe(({ loadedAt }, { loadedAt: before }) => {
        if (loadedAt > before) resolve();
      });
    });
    await Promise.race([isShown, refresh()]).finally(end);
  }

  /** Refreshes unless another refresh or an action of the driver is running. */
  async function refreshIfIdle(): Promise<void> {
    if (!isHeld && running === 0) await refresh();
  }

  /** Refreshes if the driver sees the page and it is online. */
  async function refreshIfSeen(): Promise<void> {
    const { focused, visible, online } = get();
    if (focused && visible && online) await refreshIfIdle();
  }

  return {
    refresh,
    refreshUnit,
    refreshIfIdle,
    refreshIfSeen,
    /**
     * Prevents refreshes while the driver changes something, since they would show how it was
     * before.
     */
    hold(isOn: boolean) {
      isHeld = isOn;
      if (isOn) looks.drop();
    },
    isHeld: () => isHeld,
    drop: looks.drop,
    followUnit: () =>
      follow(
        store,
        ({ focused, visible, online, unitId, claim, autopilot }) =>
          [focused && visible && online, unitId, claim === 'held', autopilot] as const,
        ([isSeen]) => {
          if (!isSeen) {
            set({ publishedAt: 0, ...NO_OFFERS });
            return undefined;
          }
          if (!isHeld) void refresh();
          const timer = setInterval(() => void refreshIfIdle(), LOOK_MS);
          return () => clearInterval(timer);
        },
      ),
  };
}

/**
 * Whether to load offers. They cost the service the most, and are only useful if the unit can take
 * passengers.
 */
function mayReadOffers(state: WebState): boolean {
  const now = serviceNow();
  return (
    isInControl(state) &&
    isLive(state) &&
    validWebFix(state.fix, now) &&
    isFresh(state.publishedAt, now)
  );
}
