import { rememberAccount } from '@/core/api/account';
import { follow } from '@/core/tools/follow';
import { pause } from '@/core/tools/pause';

import { readActiveRide } from '../activeRide';
import { canCancel } from '../live/figures';
import type { LiveRide } from '../live/liveRide';
import { isLiveRideRequest } from '../stage';
import type { PlanTools } from './planTools';
import type { PlanState } from './state';

export const UNCONFIRMED =
  'No podemos confirmar si tu solicitud llegó a Kelto. Revisa tu conexión y pulsa de nuevo para consultar su estado; no duplicaremos el viaje.';
export const STILL_UNCONFIRMED =
  'Aún no pudimos comprobar tu solicitud anterior. No volveremos a cobrar ni reservar puestos hasta recuperar la conexión.';

const PERIOD_MS = 4000;
/**
 * How long the app still looks for the ride of a given-up search, and tries to cancel it, after the
 * passenger has left the screen.
 */
const AFTERWARDS_MS = 120_000;

/**
 * Cancels the ride of a search that the passenger had already given up. If that fails, a passenger
 * who sees the ride decides what to do. If they have left its screen, it is tried again.
 */
export async function cancelGivenUp({ store, actions }: LiveRide, quoteId: string): Promise<void> {
  const mustBeSame = rememberAccount();
  const until = performance.now() + AFTERWARDS_MS;
  const isThere = () => {
    const { ride } = store.getState();
    return ride?.quoteId === quoteId && canCancel({ ride });
  };

  async function insist() {
    while (isThere() && performance.now() < until) {
      await pause(PERIOD_MS);
      await mustBeSame();
      if (store.getState().isSeen) return;
      if (isThere()) await actions.cancelSearch();
    }
  }

  if (!isThere()) return;
  await actions.cancelSearch();
  void insist().catch(() => undefined);
}

/**
 * Keeps asking the service what became of a request whose answer was lost. The passenger doesn't
 * need to press anything.
 */
export function followDoubt({ store, live, get, set, say }: PlanTools): () => void {
  function end(message: string) {
    const isOurs = [UNCONFIRMED, STILL_UNCONFIRMED].includes(get().message);
    if (isOurs) say(message);
    // Do this last: it starts whatever had to wait for the answer, and that clears the message.
    set({ isUnconfirmed: false });
  }

  const mustBeSame = rememberAccount();
  const isInDoubt = () => get().isUnconfirmed && !get().isRequesting;
  const stops = [
    follow(
      store,
      ({ isUnconfirmed }) => isUnconfirmed,
      (isUnconfirmed) => {
        if (!isUnconfirmed) return undefined;
        let isOver = false;
        const look = async () => {
          await mustBeSame();
          const active = await readActiveRide();
          if (isOver || !isInDoubt()) return;
          if (active) live.adoptRide(active);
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
        end('');
        if (givenUpQuoteId !== null) void cancelGivenUp(live, givenUpQuoteId);
      },
    ),
  ];
  const stop = () => stops.forEach((each) => each());
  return () => {
    const { isRequesting, isUnconfirmed, stage, givenUpQuoteId } = get();
    const isGivenUp = isRequesting
      ? stage !== 'SEARCHING'
      : isUnconfirmed && givenUpQuoteId !== null;
    if (!isGivenUp) return stop();
    // The passenger has cancelled and left the screen. Keep looking for the ride for a while, or a
    // driver would come for nobody.
    const timer = setTimeout(stop, AFTERWARDS_MS);
    const isOpen = (state: PlanState) => state.isRequesting || state.isUnconfirmed;
    const leave = store.subscribe(isOpen, () => stop());
    stops.push(leave, () => clearTimeout(timer));
    return undefined;
  };
}
