import { createStore } from 'zustand/vanilla';

import { sendLocalDriverAlert } from '@/core/push/driverPush';
import { forgetPromises } from '@/core/push/shownNotices';
import { createNewest } from '@/core/tools/newest';
import { createOneLoad } from '@/core/tools/oneLoad';
import { messageOf } from '@/core/tools/useAction';
import { haptics } from '@/device/haptics';
import {
  acceptKeltoJourneyBundle,
  getKeltoJourneyBundle,
  type KnownBundle,
  releaseKeltoJourneyBundle,
} from '@/driver/journey/journeyInterface';
import { getStoredWorkZone } from '@/driver/journey/workZones';

import { resolveActiveUnitId } from '../activeUnit';
import { getKeltoAutopilotEnabled } from '../autopilotFlag';
import { bundleAcceptanceIssue, offerExpired } from '../offerChecks';
import { areNews, createOfferList } from '../offerNews';
import { bundleAlert } from './bundleTexts';

interface BundleOfferState {
  unitId: string | null;
  bundle: KnownBundle | null;
  busy: boolean;
  message: string;
  /** Whether the driver is being asked if they want to ignore the group. */
  confirming: boolean;
}

const NOTHING = { bundle: null, message: '', confirming: false };
const READ_AGAIN_MS = 500;
/** Long enough to read why the passengers couldn't be accepted. */
const READING_MS = 4000;

type OpenOperation = (unit: { unitId: string; zoneName: string }) => void;

/**
 * The passengers that the service recommends to a running unit, and the driver's answer. A single
 * one is also a group here.
 */
export function createBundleOffer(userId: string | undefined, openOperation: OpenOperation) {
  const store = createStore<BundleOfferState>(() => ({ unitId: null, busy: false, ...NOTHING }));
  const { getState: now, setState: set } = store;
  const loads = createOneLoad();
  const stays = createNewest();
  const noteOffers = createOfferList();
  let offered: KnownBundle['candidates'] = [];
  let soon: ReturnType<typeof setTimeout> | undefined;
  let dismissed: string | null = null;
  let refusedAt = -Infinity;

  async function reload() {
    if (now().busy) return;
    try {
      await loads.run(() => readBundle(userId), show);
    } catch {
      // Without an answer, the last group stays visible until it expires.
      const { bundle } = now();
      if (bundle && bundleAcceptanceIssue(bundle)) set(NOTHING);
    }
  }

  function show({ unitId, bundle }: Awaited<ReturnType<typeof readBundle>>) {
    set({ unitId });
    noteOffered(bundle?.candidates ?? []);
    if (!bundle) {
      // The driver may be reading why their last answer failed.
      const reading = refusedAt + READING_MS - performance.now();
      return now().bundle && reading > 0 ? readIn(reading) : set(NOTHING);
    }
    const { batchId } = bundle;
    if (bundleAcceptanceIssue(bundle) || batchId === dismissed) return set({ bundle: null });
    // Close the question if the group has changed, so that the driver doesn't ignore one that they
    // haven't seen.
    const confirming = now().confirming && now().bundle?.batchId === batchId;
    set({ bundle, confirming });
    if (!areNews(bundle.candidates.map(({ requestId }) => requestId))) return undefined;
    haptics.success();
    const { title, body } = bundleAlert(bundle);
    const data = {
      type: 'KELTO_BUNDLE',
      batchId: batchId ?? undefined,
      unitId: unitId ?? undefined,
    } as const;
    void sendLocalDriverAlert(title, body, data).catch(() => undefined);
    return undefined;
  }

  /**
   * Lets a request be announced again if it comes back after the driver has missed it. One that
   * only gives way to a group for a while isn't new, so it counts as offered until its time is over.
   */
  function noteOffered(candidates: typeof offered) {
    const ids = candidates.map(({ requestId }) => requestId);
    const mayBeHidden = ({ requestId, expiresAt }: (typeof offered)[number]) =>
      ids.length > 0 && !ids.includes(requestId) && !offerExpired(expiresAt);
    offered = [...candidates, ...offered.filter(mayBeHidden)];
    noteOffers(offered);
  }

  /**
   * Sends the driver's answer, one at a time, and drops loads that are still running, since they
   * are older. What `act` returns runs only if the driver hasn't left for the operation screen
   * meanwhile, which shows the result itself.
   */
  async function answer(act: (unitId: string, bundle: KnownBundle) => Promise<() => void>) {
    const { unitId, bundle, busy } = now();
    if (!unitId || !bundle?.batchId || busy) return;
    loads.drop();
    set({ busy: true, message: '' });
    const hasStayed = stays.start();
    const goOn = await act(unitId, bundle);
    set({ busy: false });
    if (hasStayed()) goOn();
  }

  function readIn(ms: number) {
    clearTimeout(soon);
    soon = setTimeout(() => void reload(), ms);
  }

  return {
    store,
    reload,
    accept: () =>
      answer(async (unitId, bundle) => {
        const changed = (message: string) => () => {
          set({ message });
          refusedAt = performance.now();
          readIn(READ_AGAIN_MS);
        };
        try {
          const issue = bundleAcceptanceIssue(bundle);
          if (issue) throw new Error(issue);
          const requestIds = bundle.candidates.map(({ requestId }) => requestId);
          const answered = await acceptKeltoJourneyBundle(unitId, bundle.batchId, requestIds);
          if (!answered.acceptedCount) {
            return changed('La recomendación cambió. Revisa la combinación actualizada.');
          }
          forgetPromises(bundle.candidates);
          const zone = await getStoredWorkZone().catch(() => null);
          haptics.success();
          return () => {
            set(NOTHING);
            openOperation({ unitId, zoneName: zone?.name ?? '' });
          };
        } catch (failure) {
          haptics.error();
          return changed(
            messageOf(failure, 'No se confirmó la asignación. Revisa el recorrido actualizado.'),
          );
        }
      }),
    ignore: () =>
      answer(async (unitId, { batchId, candidates }) => {
        try {
          await releaseKeltoJourneyBundle(unitId, batchId, true);
          // The driver keeps a reserved passenger whom they have only ignored as part of a group.
          if (candidates.length === 1) forgetPromises(candidates);
          dismissed = batchId;
          haptics.warning();
          return () => {
            set(NOTHING);
            // Another passenger may be waiting, too.
            void reload();
          };
        } catch (failure) {
          const message = messageOf(failure, 'No pudimos ignorar esta recomendación.');
          return () => set({ confirming: false, message });
        }
      }),
    /** Hides the group on this phone only. It stays reserved for the unit. */
    hide() {
      dismissed = now().bundle?.batchId ?? dismissed;
      set(NOTHING);
    },
    ask: (confirming: boolean) => set({ confirming }),
    /**
     * Clears everything when the driver opens the operation screen, which shows groups itself, or
     * leaves the driver's screens.
     */
    rest() {
      clearTimeout(soon);
      stays.drop();
      loads.drop();
      set(NOTHING);
    },
  };
}

async function readBundle(userId: string | undefined) {
  const unitId = await resolveActiveUnitId();
  const isWanted = unitId && (await getKeltoAutopilotEnabled(userId));
  const bundle = isWanted ? await getKeltoJourneyBundle(unitId) : null;
  return { unitId, bundle: bundle?.batchId && bundle.passengerCount > 0 ? bundle : null };
}
