import { tell } from '@/core/api/tell';
import { follow } from '@/core/tools/follow';
import { createNewest } from '@/core/tools/newest';
import { displayedNumber } from '@/core/tools/rows';
import { messageOf } from '@/core/tools/useAction';
import { reachability } from '@/device/reachability';
import type { Coordinates } from '@/domain/coordinates';
import type { QuoteQuestion } from '@/domain/rides';

import type { LiveRideState } from '../live/state';
import { whereThePhoneIs } from './phonePlace';
import type { PlanTools } from './planTools';
import type { Quote } from './quote';
import {
  currentKey,
  demoRunIdOf,
  fareOf,
  isPickupFromMap,
  isServerDemo,
  quickMatches,
  quoteKeyOf,
  quoteRequest,
} from './quoteFigures';
import type { PlannerPlace, PlanState } from './state';
import type { Terms } from './terms';

const SETTLED_MS = 350;
const UNKNOWN = 'No pudimos cotizar.';
const STALE: Quote = { available: false, code: 'STALE_PREVIEW' };

/** The code of a quote whose vehicles all pass before the passenger can be at the trayecto. */
const TOO_FAR = 'WALK_TIMING';
const CHANGE_PICKUP = 'Al llegar, cambia también la salida que elegiste en el mapa.';

export async function askForQuote(body: QuoteQuestion, state: PlanState): Promise<Quote> {
  const quote = (await tell<Quote | null>('/client/ride-requests/preview', body)) ?? {};
  const staysTooFar = isTooFar(quote) && isPickupFromMap(state) && !body.quickUnitId;
  return staysTooFar ? { ...quote, message: `${quote.message} ${CHANGE_PICKUP}` } : quote;
}

export const isTooFar = ({ code }: Quote) => code === TOO_FAR;

export const isDemoQuote = ({ demo, quoteId }: Quote) =>
  demo === true && quoteId?.startsWith('demo-quote-') === true;

export type Quotes = ReturnType<typeof createQuotes>;

/**
 * The price on the screen. It is requested again when the passenger's wishes change, and only the
 * last answer counts.
 */
export function createQuotes(
  { store, live, get, set, say }: PlanTools,
  { handleTermsRequired }: Terms,
) {
  const questions = createNewest();
  /**
   * The last message about a quote, or about why there was none. The next request for a quote
   * clears it.
   */
  let remark = '';
  /**
   * Whether there was a trial run for this passenger alone. Once it has ended, a request that was
   * planned in it must not become a paid ride.
   */
  let hadIndividualDemo = false;
  /** Requests the price shortly after the passenger's last change. */
  let later: ReturnType<typeof setTimeout> | undefined;

  function remarkOn(text: string) {
    // Keep the message about the last ride until the passenger does something. `QuoteTrouble` also
    // says why there is no price.
    if (live.store.getState().message) return;
    remark = text;
    say(text);
  }

  function clearRemark() {
    if (remark && get().message === remark) say('');
    remark = '';
  }

  async function requestQuotePreview(
    destination: PlannerPlace,
    origin: Coordinates = get().origin,
  ): Promise<Quote> {
    const state = get();
    const isForDemo = isServerDemo(state) || hadIndividualDemo;
    if (isForDemo && state.demo?.runId !== demoRunIdOf(state)) {
      throw new Error(
        'La unidad dejó de estar disponible. Regresa al mapa y selecciona nuevamente.',
      );
    }
    if (!state.originIsKnown) {
      throw new Error(
        'No tenemos una salida GPS válida. Espera tu ubicación o selecciónala en el mapa.',
      );
    }
    clearTimeout(later);
    const isNewest = questions.start();
    const quotedKey = quoteKeyOf(state, destination, origin);
    set({ isQuoting: true, quoteFailure: '' });
    // Keep any other message, such as why the passenger was sent back here, since this request may
    // be an automatic one.
    clearRemark();
    try {
      const quote = await askForQuote(quoteRequest(state, destination, origin), state);
      if (!isNewest()) return quote;
      if (quote.available === true) {
        if (isServerDemo(state) && !isDemoQuote(quote)) {
          throw new Error('No pudimos verificar la cotización. Vuelve a intentarlo.');
        }
        if (!quickMatches(state, quote)) {
          throw new Error(
            'No pudimos confirmar el KELTO que elegiste. No buscaremos otro vehículo sin tu permiso.',
          );
        }
      }
      take(quote, quotedKey);
      if (quote.available !== true && quote.message) remarkOn(quote.message);
      return quote;
    } catch (failure) {
      if (!isNewest()) return STALE;
      set({ quote: null, quotedKey: '', quoteFailure: messageOf(failure, UNKNOWN) });
      throw failure;
    } finally {
      if (isNewest()) set({ isQuoting: false });
    }
  }

  function take(quote: Quote, quotedKey: string) {
    const rate = displayedNumber(fareOf(quote)?.exchangeRate) ?? 0;
    set({ quote, quotedKey, ...(rate > 0 && { exchangeRate: rate }) });
  }

  /**
   * Requests the price because the passenger has pressed a button. If they were too far from the
   * trayecto, they may have walked there since. So before telling them, look where they are now.
   */
  async function quoteFromHere(destination: PlannerPlace): Promise<Quote> {
    const quote = await requestQuotePreview(destination);
    const isOutdated = quote !== get().quote;
    if (isOutdated || !isTooFar(quote) || isPickupFromMap(get())) return quote;
    const isNewest = questions.start();
    clearRemark();
    set({ isQuoting: true });
    const found = await whereThePhoneIs(get()).catch(() => null);
    if (!isNewest()) return quote;
    set({ ...found, isQuoting: false });
    return requestQuotePreview(destination);
  }

  /** Requests the price again, and shows a message if that fails. */
  async function requote(
    otherwise = 'No pudimos actualizar la cotización.',
    request = requestQuotePreview,
  ) {
    const { destination } = get();
    if (!destination) return;
    try {
      await request(destination);
    } catch (failure) {
      if (!(await handleTermsRequired(failure))) remarkOn(messageOf(failure, otherwise));
    }
  }

  /** Ignores the answer to a request that is still on its way. */
  function drop() {
    questions.drop();
    set({ isQuoting: false });
  }

  return {
    requestQuotePreview,
    quoteFromHere,
    take,
    requote,
    retry: () => requote(UNKNOWN, quoteFromHere),
    drop,
    hadIndividualDemo: () => hadIndividualDemo,
    forgetDemo: () => {
      hadIndividualDemo = false;
    },
    followWishes(): () => void {
      const askForWishes = () =>
        follow(store, wishes, ([isWanted]) => {
          if (!isWanted) return undefined;
          later = setTimeout(() => void requote(), SETTLED_MS);
          return () => clearTimeout(later);
        });
      const stops = [
        // Don't request prices while a ride covers the plan. Their messages would seem to be about
        // the ride.
        follow(live.store, hasRide, (isCovered) => {
          if (!isCovered) return askForWishes();
          drop();
          return undefined;
        }),
        // Request a missing price again when the connection returns.
        reachability.subscribe((isReachable) => {
          const isWanted = wishes(get())[0] && !hasRide(live.store.getState());
          if (isReachable && get().quoteFailure && isWanted) void requote();
        }),
        follow(
          store,
          ({ demo }) => demo !== null && demo.scope !== 'PUBLIC',
          (isIndividual) => {
            hadIndividualDemo ||= isIndividual;
          },
        ),
      ];
      return () => stops.forEach((stop) => stop());
    },
  };
}

const hasRide = ({ ride }: LiveRideState) => ride !== null;

/**
 * Whether to request a quote, and for what. The second step always starts with a new one, since the
 * passenger may have spent minutes on the first step. While it isn't known whether there is a ride,
 * no quote is requested: on the same bad connection, that would probably fail too, and its message
 * would hide the one about the ride.
 */
function wishes(state: PlanState) {
  const { step, stage, destination, quotedKey, isUnconfirmed } = state;
  const key = currentKey(state);
  const isOpen = stage === 'READY' && !isUnconfirmed && destination !== null && key !== '';
  const isWanted = isOpen && (step === 2 || (step === 1 && key !== quotedKey));
  return [isWanted, step, key] as const;
}
