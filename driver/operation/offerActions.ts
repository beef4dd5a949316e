import { follow } from '@/core/tools/follow';
import { messageOf } from '@/core/tools/useAction';
import { haptics } from '@/device/haptics';
import type { JourneyCandidate } from '@/domain/journeys';
import { plural } from '@/domain/plural';
import { bundleAcceptanceIssue, candidateAcceptanceIssue } from '@/driver/dispatch/offerChecks';
import {
  acceptKeltoJourneyBundle,
  acceptKeltoJourneyCandidate,
  rejectKeltoJourneyCandidate,
} from '@/driver/journey/journeyInterface';

import { seatFigures } from './figures';
import type { Work } from './work';

/** New passengers: one by one, or the group that the service recommends. */
export function createOfferActions(work: Work) {
  const { unitId, store, get, set, say, ask, refresh, change } = work;
  let isActing = false;

  async function run(act: () => Promise<void>, fail: (error: unknown) => Promise<void>) {
    if (isActing || get().busy || !unitId) return;
    isActing = true;
    say('');
    await work
      .busyWhile(() => act().catch(fail))
      .finally(() => {
        isActing = false;
      });
  }

  const failWith = (unknown: string) => (error: unknown) => work.complain(error, unknown);

  function assertPossible(offline: string, issue: string | null) {
    if (!get().online) throw new Error(offline);
    if (issue) throw new Error(issue);
  }

  const acceptCandidate = (candidate: JourneyCandidate) =>
    run(async () => {
      assertPossible(
        'Necesitas conexión para aceptar una recogida.',
        candidateAcceptanceIssue(candidate, seatFigures(get())),
      );
      await acceptKeltoJourneyCandidate(unitId, candidate.requestId);
      set({ selectedCandidateId: null, offerSheetId: null });
      haptics.success();
      await refresh();
      say('Pasajero agregado al itinerario.');
    }, failWith('No pudimos confirmar la asignación. Revisa el itinerario actualizado.'));

  async function ignoreCandidate({ requestId }: JourneyCandidate): Promise<void> {
    if (!unitId || get().busy) return;
    const isSure = await ask({
      title: '¿Ignorar este pasajero?',
      message:
        'Kelto liberará esta solicitud para otro conductor. No volverá a mostrártela durante esta búsqueda.',
      confirmText: 'Sí, ignorar',
      destructive: true,
    });
    if (!isSure) return;
    await run(
      async () => {
        await rejectKeltoJourneyCandidate(unitId, requestId);
        change({
          offerSheetId: null,
          selectedCandidateId: null,
          candidates: get().candidates.filter((each) => each.requestId !== requestId),
        });
        say('Pasajero ignorado. Kelto lo ofrecerá a otro conductor compatible.');
        await refresh();
      },
      async (error) => say(messageOf(error, 'No pudimos ignorar este pasajero.')),
    );
  }

  async function acceptBundle(): Promise<void> {
    const { bundle } = get();
    if (!bundle?.passengerCount) return;
    await run(async () => {
      assertPossible(
        'Necesitas conexión para aceptar la recomendación.',
        bundleAcceptanceIssue(bundle, seatFigures(get())),
      );
      const requestIds = bundle.candidates.map(({ requestId }) => requestId);
      const { acceptedCount = 0, replanned } = await acceptKeltoJourneyBundle(
        unitId,
        bundle.batchId,
        requestIds,
      );
      change({ selectedCandidateId: null, offerSheetId: null, bundle: null });
      if (acceptedCount > 0) haptics.success();
      await refresh();
      const s = plural(acceptedCount);
      say(
        acceptedCount > 0
          ? `${acceptedCount} pasajero${s} agregado${s} al recorrido.${replanned ? ' Kelto ajustó el resto de la ruta.' : ''}`
          : 'La recomendación cambió. Revisa las solicitudes actualizadas.',
      );
    }, failWith('No pudimos confirmar la recomendación. Revisa el itinerario actualizado.'));
  }

  return {
    acceptCandidate,
    ignoreCandidate,
    acceptBundle,
    openOffer: (requestId: string | undefined) =>
      requestId &&
      set({ selectedCandidateId: requestId, offerSheetId: requestId, capacityIsOpen: false }),
    closeOffer: () => set({ offerSheetId: null }),
    closeCandidate: () => set({ selectedCandidateId: null }),
    /** While there are offers, one of them is in front of the driver. */
    followOffers: () =>
      follow(
        store,
        ({ candidates, selectedCandidateId }) =>
          candidates.some(({ requestId }) => requestId === selectedCandidateId)
            ? selectedCandidateId
            : (candidates[0]?.requestId ?? null),
        (selectedCandidateId) => set({ selectedCandidateId }),
      ),
  };
}
