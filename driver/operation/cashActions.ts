import { follow } from '@/core/tools/follow';
import { messageOf } from '@/core/tools/useAction';
import { within } from '@/core/tools/within';
import { haptics } from '@/device/haptics';
import type { JourneyPassenger, KeltoJourney } from '@/domain/journeys';
import { isKeltoPaymentSettled, tripTotalCents } from '@/domain/tripPayment';
import {
  keltoManualPaymentIssue,
  keltoPaymentSnapshotChanged,
} from '@/driver/dispatch/paymentRules';
import { paymentPickupStop } from '@/driver/journey/figures';
import { confirmKeltoStopPayment, getActiveKeltoJourney } from '@/driver/journey/journeyInterface';

import { payingPassenger, paymentShows } from './figures';
import type { Work } from './work';

/** Longer the driver can't wait for a word about the cash. */
const SETTLED_MS = 6000;
const UNCLEAR =
  'El cobro quedó sin respuesta verificable. Revisa el estado en Kelto antes de volver a confirmar.';

/** Cash that a passenger aboard has paid: confirmed once, and only the amount that stands now. */
export function createCashActions({ unitId, store, get, set, say, ...work }: Work) {
  async function confirmBoardedPayment(): Promise<void> {
    const shown = payingPassenger(get());
    const stopId = shown && paymentPickupStop(get(), shown)?.id;
    if (!shown || !stopId || get().busy) return;
    const { requestId, passengerName } = shown;
    const passengerIn = (journey: KeltoJourney | null) =>
      journey?.passengers.find((each) => String(each.requestId) === requestId);
    const isSettled = async () => {
      const journey = await within(SETTLED_MS, getActiveKeltoJourney(unitId)).catch(() => null);
      return isKeltoPaymentSettled(passengerIn(journey)?.request.paymentStatus);
    };
    const settled = `Pago de ${passengerName || 'pasajero'} confirmado por Kelto.`;

    await work.busyWhile(async () => {
      let isSent = false;
      try {
        if (!get().online)
          throw new Error('Necesitas conexión para confirmar un cobro presencial.');
        const journey = await getActiveKeltoJourney(unitId);
        const passenger = passengerIn(journey);
        const snapshot = passenger && asItStands(passenger);
        const stop =
          passenger?.paymentPickupStop ?? journey?.stops.find(({ id }) => String(id) === stopId);
        const issue = keltoManualPaymentIssue(snapshot, stop, requestId, stopId);
        if (issue || !snapshot) throw new Error(issue ?? UNCLEAR);
        if (keltoPaymentSnapshotChanged(shown, snapshot)) {
          throw new Error(
            'El importe o método de pago cambió. Revisa la cantidad actualizada antes de confirmar.',
          );
        }
        isSent = true;
        await confirmKeltoStopPayment(unitId, stopId, tripTotalCents(snapshot));
        set({ payingId: null });
        const isPaid = await isSettled();
        if (isPaid) haptics.success();
        say(
          isPaid
            ? settled
            : 'La solicitud de cobro fue enviada. Actualiza y verifica el estado antes de intentar nuevamente.',
        );
        await work.look();
      } catch (failure) {
        const isPaid = isSent && (await isSettled());
        set({ payingId: null });
        if (isPaid) say(settled);
        else say(isSent ? UNCLEAR : messageOf(failure, 'No pudimos verificar este cobro.'));
        haptics.warning();
        // Until the new picture has come the same cash could be confirmed again.
        await work.look();
      }
    });
  }

  return {
    confirmBoardedPayment,
    /** The choice goes with what it was about. */
    followPayments: () =>
      follow(
        store,
        (state) => state.payingId !== null && !paymentShows(state),
        (isGone) => {
          if (isGone) set({ payingId: null });
        },
      ),
  };
}

const asItStands = ({ requestId, status, request }: JourneyPassenger) => ({
  ...request,
  requestId,
  status,
});
