import { pause } from '@/core/tools/pause';
import { askWhenDropped, chooseDropoffCash } from '@/driver/journey/dropoffCash';
import { getActiveKeltoJourney } from '@/driver/journey/journeyInterface';
import {
  completeStop,
  dropFlexible,
  freeToLeave,
  isAwaited,
  releaseStop,
} from '@/driver/journey/stopCalls';

import type { ActionTools } from './actionTools';
import type { StopTurn } from './stopTurn';

/** Time for a sheet to close before a question opens, so that they don't overlap. */
const SHEET_LEAVES_MS = 150;

/**
 * Actions for a passenger whom the driver chooses from a list. They work wherever the unit is by
 * then.
 */
export function createListedStopActions(tools: ActionTools, { run }: StopTurn) {
  const { unitId, get, set, ask } = tools;

  /**
   * Settles a pickup that the driver chooses from a list: the passenger has got on, or was never
   * picked up.
   */
  async function resolvePickup(
    stopId: string,
    requestId: string,
    name: string,
    wasNotPickedUp: boolean,
  ): Promise<void> {
    if (!get().online) return;
    await run({
      async agrees() {
        set({ sheet: null, waitIsOpen: false });
        await pause(SHEET_LEAVES_MS);
        return ask(
          wasNotPickedUp
            ? {
                title: 'No lo recogí',
                message: `Confirma que no recogiste a ${name}. Se liberará la reserva y se protegerá su pago.`,
                confirmText: 'Cancelar recogida',
                destructive: true,
              }
            : {
                title: 'Confirmar abordaje',
                message: `Confirma que ${name} realmente está a bordo. No necesitas regresar al punto de recogida.`,
                confirmText: 'Está a bordo',
              },
        );
      },
      offline: 'Necesitas conexión para confirmar esta acción.',
      async act() {
        const journey = await getActiveKeltoJourney(unitId);
        const fitting = wasNotPickedUp ? undefined : (['ARRIVED'] as const);
        if (!isAwaited(journey, { requestId, stopId }, fitting)) {
          throw new Error('La recogida cambió. Actualiza el recorrido.');
        }
        if (wasNotPickedUp) await releaseStop(unitId, stopId, true);
        else await completeStop(unitId, stopId);
        return wasNotPickedUp ? 'Recogida cancelada. Reserva liberada.' : 'Pasajero a bordo.';
      },
      failure: 'No pudimos actualizar la recogida.',
    });
  }

  /** Records that a passenger who may get off anywhere has done so, now or some time ago. */
  async function completeFlexibleDropoff(stopId: string, requestId: string): Promise<void> {
    if (!get().online) return;
    const stop = get().journey?.stops.find(({ id }) => id === stopId);
    let choice: 'now' | 'late' | null = null;
    await run({
      async agrees() {
        set({ sheet: null });
        await pause(SHEET_LEAVES_MS);
        choice = await askWhenDropped(stop?.passengerName);
        return choice !== null;
      },
      offline: 'Necesitas conexión para confirmar esta acción.',
      async act() {
        const request = freeToLeave(await getActiveKeltoJourney(unitId), { requestId, stopId });
        if (!request) throw new Error('El pasajero ya no está disponible para esta bajada.');
        const cash = await chooseDropoffCash(request, stop?.passengerName);
        if (cash === null) return null;
        await dropFlexible(unitId, stopId, cash, choice === 'late');
        return cash?.cashOutcome === 'NOT_RECEIVED'
          ? 'Bajada registrada. Pago pendiente de revisión.'
          : 'Bajada registrada. Puestos liberados.';
      },
      failure: 'No pudimos registrar la bajada.',
    });
  }

  return { resolvePickup, completeFlexibleDropoff };
}
