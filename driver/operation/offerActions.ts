import { forgetPromises } from '@/core/push/shownNotices';
import { follow } from '@/core/tools/follow';
import { messageOf } from '@/core/tools/useAction';
import { haptics } from '@/device/haptics';
import { notifications } from '@/device/notifications';
import type { NotificationTap } from '@/device/notifications/types';
import type { JourneyCandidate } from '@/domain/journeys';
import { plural } from '@/domain/plural';
import { bundleAcceptanceIssue, candidateAcceptanceIssue } from '@/driver/dispatch/offerChecks';
import { createRefusedOffer } from '@/driver/dispatch/refusedOffer';
import { seatFigures } from '@/driver/journey/figures';
import {
  acceptKeltoJourneyBundle,
  acceptKeltoJourneyCandidate,
  rejectKeltoJourneyCandidate,
} from '@/driver/journey/journeyInterface';

import type { ActionTools } from './actionTools';
import { firstOpenOffer, offerOnSheet } from './figures';

/**
 * What the driver can do with offers: one by one, or with the group that the service recommends.
 */
export function createOfferActions(tools: ActionTools) {
  const { unitId, store, get, set, say, sayFailed, ask, look, change } = tools;
  let isActing = false;
  const refused = createRefusedOffer({
    store,
    said: ({ toast }) => toast,
    hasNext: ({ selectedCandidateId }, requestId) =>
      selectedCandidateId !== null && selectedCandidateId !== requestId,
    clear: () => set({ toast: null }),
  });

  /** Brings the request that a tapped notification is about to the front. */
  async function showTapped({ notification }: NotificationTap): Promise<void> {
    const { requestId } = notification.data;
    if (typeof requestId !== 'string') return;
    const isListed = () => get().candidates.some((candidate) => candidate.requestId === requestId);
    // The list may be old, if the app was in the background.
    await tools.refresh();
    // That refresh may have failed, or a newer one may have taken its place.
    if (!isListed()) await tools.refresh();
    if (!isListed()) return;
    set({ selectedCandidateId: requestId });
    // The sheet of another request would cover this one.
    if (get().offerSheetId !== requestId) set({ offerSheetId: null });
  }

  async function run(act: () => Promise<void>, fail: (error: unknown) => void) {
    if (isActing || get().busy || !unitId) return;
    isActing = true;
    await tools
      .busyWhile(() => act().catch(fail))
      .finally(() => {
        isActing = false;
      });
  }

  const failWith = (unknown: string) => (error: unknown) => tools.complain(error, unknown);

  /**
   * Removes offers that have just been answered. Otherwise they would be offered again until the
   * next refresh.
   */
  const withoutOffers = (requestIds: readonly string[]) => ({
    offerSheetId: null,
    candidates: get().candidates.filter(({ requestId }) => !requestIds.includes(requestId)),
  });

  function assertPossible(offline: string, issue: string | null) {
    if (!get().online) throw new Error(offline);
    if (issue) throw new Error(issue);
  }

  const acceptCandidate = (candidate: JourneyCandidate) =>
    run(
      async () => {
        assertPossible(
          'Necesitas conexión para aceptar una recogida.',
          candidateAcceptanceIssue(candidate, seatFigures(get())),
        );
        await acceptKeltoJourneyCandidate(unitId, candidate.requestId);
        change(withoutOffers([candidate.requestId]));
        forgetPromises([candidate]);
        haptics.success();
        say('Pasajero agregado al itinerario.');
        await look();
      },
      (error) => {
        failWith('No pudimos confirmar la asignación. Revisa el itinerario actualizado.')(error);
        refused.note(candidate.requestId);
      },
    );

  async function ignoreCandidate(candidate: JourneyCandidate): Promise<void> {
    const { requestId } = candidate;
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
        change(withoutOffers([requestId]));
        forgetPromises([candidate]);
        say('Pasajero ignorado. Kelto lo ofrecerá a otro conductor compatible.');
        await look();
      },
      (error) => sayFailed(messageOf(error, 'No pudimos ignorar este pasajero.')),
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
      change({ ...withoutOffers(requestIds), bundle: null });
      if (acceptedCount > 0) {
        forgetPromises(bundle.candidates);
        haptics.success();
        const s = plural(acceptedCount);
        const rest = replanned ? ' Kelto ajustó el resto de la ruta.' : '';
        say(`${acceptedCount} pasajero${s} agregado${s} al recorrido.${rest}`);
      } else sayFailed('La recomendación cambió. Revisa las solicitudes actualizadas.');
      await look();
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
    /**
     * Closes the offer in front, so that the next one takes its place. The offers' row in the dock
     * can bring it back.
     */
    closeCandidate() {
      const { selectedCandidateId: id, closedOffers } = get();
      set({ selectedCandidateId: null, ...(id && { closedOffers: [...closedOffers, id] }) });
    },
    /** Keeps one of the offers that the driver hasn't closed in front. */
    followOffers() {
      const stops = [
        follow(
          store,
          (state) =>
            state.candidates.some(({ requestId }) => requestId === state.selectedCandidateId)
              ? state.selectedCandidateId
              : (firstOpenOffer(state)?.requestId ?? null),
          (selectedCandidateId) => set({ selectedCandidateId }),
        ),
        // Close the sheet of an offer that has expired. If the passenger is offered again, the
        // sheet would otherwise open by itself while the driver is driving.
        follow(
          store,
          (state) => !state.requestsAreStale && state.offerSheetId && !offerOnSheet(state),
          (hasLapsed) => {
            if (hasLapsed) set({ offerSheetId: null });
          },
        ),
        refused.followNext(),
        notifications.onTapped((tap) => void showTapped(tap)),
      ];
      return () => stops.forEach((stop) => stop());
    },
  };
}
