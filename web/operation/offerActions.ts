import { serviceNow } from '@/core/api/serviceTime';
import { settled } from '@/core/api/settled';
import { showKeltoConfirm } from '@/core/ui/dialogs';
import type { JourneyCandidate } from '@/domain/journeys';
import { setKeltoAutopilotEnabled } from '@/driver/dispatch/autopilotFlag';
import { bundleAcceptanceIssue, candidateAcceptanceIssue } from '@/driver/dispatch/offerChecks';
import { offerDropoff } from '@/driver/dispatch/offerLabels';
import { createRefusedOffer } from '@/driver/dispatch/refusedOffer';
import {
  acceptKeltoJourneyBundle,
  acceptKeltoJourneyCandidate,
  acceptKeltoRepositionGuidance,
  changeKeltoJourneyDirection,
  getKeltoJourneyBundle,
  getKeltoJourneyCandidates,
  getKeltoRepositionGuidance,
  rejectKeltoJourneyCandidate,
  releaseKeltoJourneyBundle,
  releaseKeltoRepositionGuidance,
  setKeltoJourneyAutoDirection,
  setKeltoManualFull,
} from '@/driver/journey/journeyInterface';
import { activePassenger } from '@/driver/journey/passengers';
import type { WorkZone } from '@/driver/journey/workZones';

import { isOffered, offersOf } from './figures';
import type { Frame } from './frame';
import { inTime } from './refresh';

/** What the driver decides about new passengers and the unit's direction. */
export function createOfferActions(frame: Frame, owner: string) {
  const { get, set, say, run, verify, mustBeSeen } = frame;

  const refused = createRefusedOffer({
    store: frame.store,
    said: ({ message }) => message,
    hasNext(state, requestId) {
      const offers = offersOf(state);
      return offers.length > 0 && !offers.some((offer) => offer.requestId === requestId);
    },
    clear: () => say(''),
  });

  async function accept(offer: JourneyCandidate): Promise<void> {
    await run({
      agrees: () =>
        showKeltoConfirm({
          title: 'Aceptar pasajero',
          message: `${offer.pickup.label} → ${offerDropoff(offer)} · ${offer.partySize} puesto(s)`,
          confirmText: 'Aceptar',
        }),
      async act() {
        const { unitId } = get();
        const { journey } = await verify();
        const offers = await getKeltoJourneyCandidates(unitId);
        const fresh = offers.find(({ requestId }) => requestId === offer.requestId);
        const issue = fresh
          ? candidateAcceptanceIssue(fresh, journey ?? {})
          : 'Oferta no disponible.';
        if (issue) throw new Error(issue);
        mustBeSeen();
        await acceptKeltoJourneyCandidate(unitId, offer.requestId);
        set({ focusedOfferId: '' });
      },
    });
    refused.note(offer.requestId);
  }

  const reject = ({ requestId }: JourneyCandidate) =>
    run({
      async act() {
        await verify();
        const { unitId } = get();
        await unlessGone(rejectKeltoJourneyCandidate(unitId, requestId), async () =>
          (await getKeltoJourneyCandidates(unitId)).some((each) => each.requestId === requestId),
        );
      },
    });

  async function acceptBundle(): Promise<void> {
    const { bundle: shown, unitId } = get();
    if (!shown?.batchId) return;
    await run({
      agrees: () =>
        showKeltoConfirm({
          title: 'Aceptar recomendación',
          message: `${shown.passengerCount} solicitudes · ${shown.recommendedSeats} puestos · +${shown.totalDetourMinutes} min`,
          confirmText: 'Aceptar',
        }),
      async act() {
        const { journey } = await verify();
        const bundle = await getKeltoJourneyBundle(unitId);
        if (bundle.batchId !== shown.batchId || idsOf(bundle) !== idsOf(shown)) {
          throw new Error('La recomendación cambió. Revisa el nuevo lote.');
        }
        const issue = bundleAcceptanceIssue(bundle, journey ?? {});
        if (issue) throw new Error(issue);
        mustBeSeen();
        const requestIds = bundle.candidates.map(({ requestId }) => requestId);
        const answer = await acceptKeltoJourneyBundle(unitId, bundle.batchId, requestIds);
        if (!answer.acceptedCount) {
          throw new Error('La recomendación cambió. Revisa las solicitudes actualizadas.');
        }
      },
    });
  }

  async function ignoreBundle(): Promise<void> {
    const { bundle, unitId } = get();
    if (!bundle?.batchId) return;
    await run({
      async act() {
        await verify();
        await unlessGone(
          releaseKeltoJourneyBundle(unitId, bundle.batchId, true),
          async () => (await getKeltoJourneyBundle(unitId)).batchId === bundle.batchId,
        );
      },
    });
  }

  async function reposition(isAccepted: boolean): Promise<void> {
    const { guidance: shown, unitId } = get();
    if (!shown?.batchId || shown.status !== 'OFFERED') {
      say('La recomendación ya no está disponible.');
      return;
    }
    async function mustBeFree(refusal: string) {
      const { journey } = await verify();
      if (isAccepted && journey?.passengers.some(activePassenger)) throw new Error(refusal);
    }
    await run({
      agrees: async () =>
        !isAccepted ||
        showKeltoConfirm({
          title: 'Cambiar dirección recomendada',
          message: `Ve primero a ${shown.originZone.name}, luego hacia ${shown.targetZone.name}.`,
          confirmText: 'Aceptar',
        }),
      async act() {
        await mustBeFree('Completa los viajes activos antes de reposicionarte.');
        const guidance = await getKeltoRepositionGuidance(unitId);
        const isSame =
          guidance &&
          isOffered(guidance, serviceNow()) &&
          guidance.batchId === shown.batchId &&
          guidance.originZone.id === shown.originZone.id &&
          guidance.targetZone.id === shown.targetZone.id;
        if (!isSame) throw new Error('La recomendación cambió. Actualiza el mapa.');
        await mustBeFree('La jornada tiene pasajeros activos.');
        const answer = isAccepted ? acceptKeltoRepositionGuidance : releaseKeltoRepositionGuidance;
        await unlessGone(answer(unitId, guidance.batchId), async () => {
          const now = await getKeltoRepositionGuidance(unitId);
          return isAccepted ? now?.status !== 'REPOSITIONING' : now?.batchId === guidance.batchId;
        });
      },
    });
  }

  /**
   * Sets the value that the button names, instead of switching it. Another device may have changed
   * it meanwhile.
   */
  const setManualFull = (isFull: boolean) =>
    run({
      async act() {
        await verify();
        await setKeltoManualFull(get().unitId, isFull);
      },
    });

  const setAutoDirection = (isOn: boolean) =>
    run({
      async act() {
        await verify();
        await setKeltoJourneyAutoDirection(get().unitId, isOn);
      },
    });

  const changeDirection = (zone: WorkZone) =>
    run({
      agrees: () =>
        showKeltoConfirm({
          title: 'Cambiar sentido',
          message: `Hacia ${zone.name}`,
          confirmText: 'Cambiar',
        }),
      async act() {
        await verify();
        await changeKeltoJourneyDirection(get().unitId, zone);
      },
    });

  function toggleAutopilot(): void {
    const autopilot = !get().autopilot;
    set({ autopilot, bundle: null });
    void setKeltoAutopilotEnabled(autopilot, owner);
  }

  return {
    accept,
    reject,
    acceptBundle,
    ignoreBundle,
    reposition,
    setManualFull,
    setAutoDirection,
    changeDirection,
    toggleAutopilot,
    followOffers: refused.followNext,
    /** Shows an offer that was pressed on the map at the top of the list. */
    showOffer: (focusedOfferId: string) => set({ focusedOfferId, expanded: true }),
  };
}

/**
 * Finds out whether an action worked if its answer was lost. `stands` checks whether everything is
 * still as before, which means that the action has failed.
 */
const unlessGone = (action: Promise<unknown>, stands: () => Promise<boolean>) =>
  settled(action, async () => ((await inTime(stands())) ? undefined : true));

const idsOf = ({ candidates }: { candidates: readonly JourneyCandidate[] }) =>
  candidates
    .map(({ requestId }) => requestId)
    .sort()
    .join('|');
