import { tell } from '@/core/api/tell';
import { follow } from '@/core/tools/follow';
import { createNewest } from '@/core/tools/newest';
import { displayedNumber } from '@/core/tools/rows';
import { messageOf } from '@/core/tools/useAction';
import { reachability } from '@/device/reachability';
import type { Coordinates } from '@/domain/coordinates';

import type { LiveRideState } from '../live/state';
import type { Quote } from './quote';
import {
  currentKey,
  demoRunIdOf,
  fareOf,
  isServerDemo,
  quickMatches,
  quoteKeyOf,
  quoteRequest,
} from './quoteFigures';
import type { PlannerPlace, PlanState } from './state';
import type { Terms } from './terms';
import type { PlanWork } from './work';

const SETTLED_MS = 350;
const UNKNOWN = 'No pudimos cotizar.';
const STALE: Quote = { available: false, code: 'STALE_PREVIEW' };

export const askForQuote = (body: object) =>
  tell<Quote | null>('/client/ride-requests/preview', body).then((quote) => quote ?? {});

export const isDemoQuote = ({ demo, quoteId }: Quote) =>
  demo === true && quoteId?.startsWith('demo-quote-') === true;

export type Quotes = ReturnType<typeof createQuotes>;

/** The price on screen: asked for with each change of the wishes, and only the last answer counts. */
export function createQuotes(
  { store, live, get, set, say }: PlanWork,
  { handleTermsRequired }: Terms,
) {
  const questions = createNewest();
  /** The message that came with the last quote: the next quote takes it away. */
  let remark = '';
  /** There was a trial run for this passenger alone: when it ends, its request must not become a paid ride. */
  let hadIndividualDemo = false;

  function remarkOn(text: string) {
    remark = text;
    say(text);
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
    const isNewest = questions.start();
    const quotedKey = quoteKeyOf(state, destination, origin);
    set({ isQuoting: true, quoteFailure: '' });
    // Any other message stays, such as why the passenger was led back here: this question may come by itself.
    if (remark && get().message === remark) say('');
    remark = '';
    try {
      const quote = await askForQuote(quoteRequest(state, destination, origin));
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

  /** Asks for the price again, and says on the screen what goes wrong. */
  async function requote(otherwise = 'No pudimos actualizar la cotización.') {
    const { destination } = get();
    if (!destination) return;
    try {
      await requestQuotePreview(destination);
    } catch (failure) {
      if (!(await handleTermsRequired(failure))) remarkOn(messageOf(failure, otherwise));
    }
  }

  /** What is being asked doesn't count any more. */
  function drop() {
    questions.drop();
    set({ isQuoting: false });
  }

  return {
    requestQuotePreview,
    take,
    requote,
    drop,
    hadIndividualDemo: () => hadIndividualDemo,
    forgetDemo: () => {
      hadIndividualDemo = false;
    },
    followWishes(): () => void {
      const askForWishes = () =>
        follow(store, wishes, ([isWanted]) => {
          if (!isWanted) return undefined;
          const timer = setTimeout(() => void requote(), SETTLED_MS);
          return () => clearTimeout(timer);
        });
      const stops = [
        // While a ride covers the plan no price is asked for: its message would be taken for one about the ride.
        follow(live.store, hasRide, (isCovered) => {
          if (!isCovered) return askForWishes();
          drop();
          return undefined;
        }),
        // Who comes out of a dead zone sees the price without a tap.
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
 * The second step always begins with a new quote: minutes may have passed on the first. While nobody knows
 * whether there is a ride, none is asked for: on the same bad line its failure would hide that doubt.
 */
function wishes(state: PlanState) {
  const { step, stage, destination, quotedKey, isUnconfirmed } = state;
  const key = currentKey(state);
  const isOpen = stage === 'READY' && !isUnconfirmed && destination !== null && key !== '';
  const isWanted = isOpen && (step === 2 || (step === 1 && key !== quotedKey));
  return [isWanted, step, key] as const;
}
