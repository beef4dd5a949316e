import { createStore } from 'zustand/vanilla';

import { sendLocalDriverAlert } from '@/core/push/driverPush';
import { createOneLoad } from '@/core/tools/oneLoad';
import { haptics } from '@/device/haptics';
import type { JourneyPassenger, KeltoJourney } from '@/domain/journeys';
import { getActiveKeltoJourney } from '@/driver/journey/journeyInterface';
import { activePassenger } from '@/driver/journey/passengers';
import { isTakenByHand } from '@/driver/journey/takenByHand';

import { resolveActiveUnitId } from '../activeUnit';

export interface NewPassengersCard {
  unitId: string;
  requestIds: string[];
  /** How many joined between two checks of the journey. */
  count: number;
  title: string;
  body: string;
}

/**
 * Watches for passengers who join the unit's journey while the driver isn't on the operation
 * screen.
 */
export function createNewPassengersWatch() {
  const store = createStore<{ card: NewPassengersCard | null }>(() => ({ card: null }));
  const loads = createOneLoad();
  /**
   * The requests that the driver already knows about. Null until the journey has been loaded once,
   * since the passengers it has then aren't new.
   */
  let known: Set<string> | null = null;

  function compare({ unitId, journey }: Awaited<ReturnType<typeof readJourney>>) {
    if (!unitId || !journey) {
      known = null;
      store.setState({ card: null });
      return;
    }
    const active = (journey.passengers ?? []).filter(
      (passenger) => passenger.requestId && activePassenger(passenger),
    );
    const isActive = (id: string) => active.some(({ requestId }) => requestId === id);
    const { card } = store.getState();
    // Close the card once all its passengers have cancelled.
    if (card && !card.requestIds.some(isActive)) store.setState({ card: null });
    const met = known;
    known = new Set([...(met ?? []), ...active.map(({ requestId }) => requestId)]);
    const joined = met
      ? active.filter(({ requestId }) => !met.has(requestId) && !isTakenByHand(requestId))
      : [];
    const [first] = joined;
    if (!first) return;

    const count = joined.length;
    const who = `${nameOf(first)} · ${pickupOf(first, journey)}`;
    const isOne = count === 1;
    store.setState({
      card: {
        unitId,
        requestIds: joined.map(({ requestId }) => requestId),
        count,
        title: isOne ? 'Pasajero añadido a tu recorrido' : `${count} pasajeros añadidos`,
        body: isOne
          ? who
          : 'Kelto encontró coincidencias de impacto mínimo y reorganizó tu recorrido.',
      },
    });
    haptics.success();
    void sendLocalDriverAlert(
      isOne ? 'Pasajero añadido automáticamente' : `${count} pasajeros añadidos automáticamente`,
      isOne ? who : 'Kelto actualizó tu recorrido con coincidencias de impacto mínimo.',
      { type: 'KELTO_AUTOPILOT_ASSIGNED', unitId },
    ).catch(() => undefined);
  }

  return {
    store,
    /**
     * A failed check changes nothing, so passengers who join while there is no connection are
     * announced afterwards.
     */
    check: () => loads.run(readJourney, compare).catch(() => undefined),
    close: () => store.setState({ card: null }),
    /** Pauses the watch. Passengers who join meanwhile are announced afterwards. */
    rest() {
      loads.drop();
      store.setState({ card: null });
    },
  };
}

async function readJourney() {
  const unitId = await resolveActiveUnitId();
  const journey = unitId ? await getActiveKeltoJourney(unitId) : null;
  return { unitId, journey };
}

const nameOf = ({ request }: JourneyPassenger) => request?.passenger?.name || 'Nuevo pasajero';

const pickupOf = ({ requestId, request }: JourneyPassenger, { stops }: KeltoJourney) =>
  stops?.find((stop) => stop.requestId === requestId && stop.type === 'PICKUP')?.label ||
  request?.originLabel ||
  'Punto Kelto';
