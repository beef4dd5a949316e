import { ApiError } from '@/core/api/errors';
import { follow } from '@/core/tools/follow';
import { haptics } from '@/device/haptics';
import { cashToConfirm, confirmCash } from '@/driver/journey/cash';
import { isLeaving, paymentPickupStop } from '@/driver/journey/figures';
import { getActiveKeltoJourney } from '@/driver/journey/journeyInterface';

import type { ActionTools } from './actionTools';
import { payingPassenger, paymentShows } from './figures';

/**
 * Lets the driver confirm cash from a passenger aboard. The confirmation is sent only once, and
 * only for the amount that is due now.
 */
export function createCashActions({ unitId, store, get, set, say, ...tools }: ActionTools) {
  /**
   * Closes the payment. Somebody who wants to get off often pays first, so their request opens again
   * then.
   */
  function leavePayment(requestId = get().payingId) {
    const isNext = requestId && !get().isDriving && isLeaving(get(), requestId);
    set({ payingId: null, ...(isNext && { selectedPassengerId: requestId }) });
  }

  async function confirmBoardedPayment(): Promise<void> {
    const shown = payingPassenger(get());
    const stopId = shown && paymentPickupStop(get(), shown)?.id;
    if (!shown || !stopId || get().busy) return;
    const cash = { requestId: shown.requestId, stopId, shown };

    /**
     * Resolves to the message for the driver, or rejects with the reason why the cash isn't
     * confirmed.
     */
    async function confirm(): Promise<string> {
      if (!get().online) throw new Error('Necesitas conexión para confirmar un cobro presencial.');
      const cents = cashToConfirm(
        await getActiveKeltoJourney(unitId),
        cash,
        'El importe o método de pago cambió. Revisa la cantidad actualizada antes de confirmar.',
      );
      const { isPaid, failure } = await confirmCash(unitId, cash, cents);
      if (isPaid) {
        haptics.success();
        leavePayment(cash.requestId);
        return `Pago de ${shown?.passengerName || 'pasajero'} confirmado por Kelto.`;
      }
      // Use the status of a lost answer, so that the message disappears if the cash turns out to be
      // confirmed after all.
      throw new ApiError(
        408,
        failure
          ? 'El cobro quedó sin respuesta verificable. Revisa el estado en Kelto antes de volver a confirmar.'
          : 'La solicitud de cobro fue enviada. Actualiza y verifica el estado antes de intentar nuevamente.',
      );
    }

    await tools.busyWhile(async () => {
      await confirm().then(say, (failure) => {
        haptics.warning();
        tools.complain(failure, 'No pudimos verificar este cobro.');
      });
      set({ payingId: null });
      // Load the journey before the next action. With the old one, the same cash could be confirmed
      // again.
      await tools.look();
    });
  }

  return {
    confirmBoardedPayment,
    confirmCashLater: () => leavePayment(),
    /** Closes the dialog for confirming cash once there is nothing left to confirm. */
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
