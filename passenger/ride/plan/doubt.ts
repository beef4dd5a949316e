import { follow } from '@/core/tools/follow';

import { readActiveRide } from '../activeRide';
import { isLiveRideRequest } from '../stage';
import type { PlanWork } from './work';

export const UNCONFIRMED =
  'No podemos confirmar si tu solicitud llegó a Kelto. Revisa tu conexión y pulsa de nuevo para consultar su estado; no duplicaremos el viaje.';
export const STILL_UNCONFIRMED =
  'Aún no pudimos comprobar tu solicitud anterior. No volveremos a cobrar ni reservar puestos hasta recuperar la conexión.';

const PERIOD_MS = 4000;

/** Asks what became of a request without an answer until the service knows. The passenger needn't press anything. */
export function followDoubt({ store, live, get, set, say }: PlanWork): () => void {
  function end(message: string) {
    const isOurs = [UNCONFIRMED, STILL_UNCONFIRMED].includes(get().message);
    if (isOurs) say(message);
    // Comes last: what had to wait for this begins with it, and clears the message.
    set({ isUnconfirmed: false });
  }

  const isInDoubt = () => get().isUnconfirmed && !get().isRequesting;
  const stops = [
    follow(
      store,
      ({ isUnconfirmed }) => isUnconfirmed,
      (isUnconfirmed) => {
        if (!isUnconfirmed) return undefined;
        let isOver = false;
        const look = async () => {
          const active = await readActiveRide();
          if (isOver || !isInDoubt()) return;
          if (active && isLiveRideRequest(active)) live.adoptRide(active);
          else end('No hay viaje activo. Puedes volver a buscar.');
        };
        const timer = setInterval(() => void look().catch(() => undefined), PERIOD_MS);
        return () => {
          isOver = true;
          clearInterval(timer);
        };
      },
    ),
    follow(
      live.store,
      ({ ride }) => isLiveRideRequest(ride),
      (isThere) => {
        if (!isThere || !get().isUnconfirmed) return;
        const { givenUpQuoteId } = get();
        const isUnwanted =
          givenUpQuoteId !== null && live.store.getState().ride?.quoteId === givenUpQuoteId;
        end('');
        if (isUnwanted) void live.actions.cancelSearch();
      },
    ),
  ];
  return () => stops.forEach((stop) => stop());
}
