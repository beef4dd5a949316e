import { createStore } from 'zustand/vanilla';

import { sendLocalDriverAlert } from '@/core/push/driverPush';
import { createOneLoad } from '@/core/tools/oneLoad';
import { messageOf } from '@/core/tools/useAction';
import { haptics } from '@/device/haptics';
import type { RepositionGuidance } from '@/domain/journeys';
import { plural } from '@/domain/plural';
import {
  acceptKeltoRepositionGuidance,
  getKeltoRepositionGuidance,
  releaseKeltoRepositionGuidance,
} from '@/driver/journey/journeyInterface';

import { resolveActiveUnitId } from '../activeUnit';

interface RepositionOfferState {
  unitId: string | null;
  guidance: RepositionGuidance | null;
  busy: boolean;
  message: string;
}

const NOTHING = { guidance: null, message: '' };
const AFTER_FAILURE_MS = 1200;
const AFTER_RELEASE_MS = 800;

/** The service's recommendation to drive somewhere else first, and the driver's answer to it. */
export function createRepositionOffer() {
  const store = createStore<RepositionOfferState>(() => ({
    unitId: null,
    busy: false,
    ...NOTHING,
  }));
  const { getState: now, setState: set } = store;
  const loads = createOneLoad();
  let soon: ReturnType<typeof setTimeout> | undefined;
  let alerted: string | null = null;
  let hidden: RepositionGuidance | null = null;

  async function reload() {
    if (now().busy) return;
    // Without an answer, the last recommendation stays.
    await loads.run(readGuidance, show).catch(() => undefined);
  }

  function show({ unitId, guidance }: Awaited<ReturnType<typeof readGuidance>>) {
    const isHidden = guidance && hidden && guidance.batchId === hidden.batchId;
    set({ unitId, message: '', guidance: isHidden ? null : guidance });
    if (!guidance?.batchId || guidance.batchId === alerted) return;
    alerted = guidance.batchId;
    haptics.success();
    const { batchId, originZone } = guidance;
    const data = { type: 'KELTO_REPOSITION', batchId, unitId: unitId ?? undefined } as const;
    const title = `Próxima dirección: ${originZone.name}`;
    void sendLocalDriverAlert(title, alertBody(guidance), data).catch(() => undefined);
  }

  const readAfter = (ms: number) => {
    clearTimeout(soon);
    soon = setTimeout(() => void reload(), ms);
  };

  return {
    store,
    reload,
    /**
     * Loads the recommendation, and shows it again even if the driver has hidden it. `reload`,
     * which runs after events, keeps it hidden.
     */
    poll() {
      hidden = null;
      return reload();
    },
    /** Returns the id of the unit if it is going there now, or else null. */
    async accept(): Promise<string | null> {
      const { unitId, guidance, busy } = now();
      if (!unitId || !guidance || busy) return null;
      loads.drop();
      set({ busy: true, message: '' });
      try {
        await acceptKeltoRepositionGuidance(unitId, guidance.batchId);
        haptics.success();
        set({ busy: false, ...NOTHING });
        return unitId;
      } catch (failure) {
        const unknown = 'La recomendación cambió. Kelto está calculando otra.';
        set({ busy: false, message: messageOf(failure, unknown) });
        haptics.error();
        readAfter(AFTER_FAILURE_MS);
        return null;
      }
    },
    async release() {
      const { unitId, guidance, busy } = now();
      if (!unitId || !guidance || busy) return;
      loads.drop();
      set({ busy: true, message: '' });
      await releaseKeltoRepositionGuidance(unitId, guidance.batchId).catch(() => undefined);
      set({ busy: false, ...NOTHING });
      readAfter(AFTER_RELEASE_MS);
    },
    hide() {
      hidden = now().guidance;
      loads.drop();
      set(NOTHING);
    },
    rest() {
      clearTimeout(soon);
      loads.drop();
    },
  };
}

async function readGuidance() {
  const unitId = await resolveActiveUnitId();
  const guidance = unitId ? await getKeltoRepositionGuidance(unitId) : null;
  return { unitId, guidance: guidance?.status === 'OFFERED' ? guidance : null };
}

function alertBody({ waitingSeats, targetZone, etaMinutes }: RepositionGuidance): string {
  const demand = `${waitingSeats} puesto${plural(waitingSeats)} hacia ${targetZone.name}`;
  return etaMinutes ? `${demand} · ${etaMinutes} min` : demand;
}
