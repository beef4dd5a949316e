import { follow } from '@/core/tools/follow';
import type { createNewest } from '@/core/tools/newest';
import { messageOf } from '@/core/tools/useAction';
import { reachability } from '@/device/reachability';
import { type Coordinates, metersBetween } from '@/domain/coordinates';

import { askDirections } from '../directions';
import { isLiveRideRequest } from '../stage';
import type { Quotes } from './quotes';
import type { PlanState } from './state';
import type { Terms } from './terms';
import type { FindRoute, PlanWork } from './work';

export const NO_ROUTE = 'No pudimos calcular el viaje.';

/** From this distance on the passenger has moved, and wasn't only measured a little differently. */
const MOVED_METERS = 150;

/** Whether the way to the destination is missing, so that only another try leads on. */
export const isWayMissing = ({ destination, route, isRouting, stage, params }: PlanState) =>
  destination !== null &&
  route === null &&
  !isRouting &&
  stage === 'PLANNING' &&
  !params.quickFlexible;

/** The way from the start to the destination. `choices` are those of a destination: the last one counts. */
export function createWay(
  work: PlanWork,
  quotes: Quotes,
  terms: Terms,
  choices: ReturnType<typeof createNewest>,
) {
  const { live, get, set, say } = work;
  let routedFrom: Coordinates | null = null;
  /** The passenger may have sent a request with the way before: it asks for its own price, and must not be ended. */
  const isSearching = () => get().stage === 'SEARCHING';

  const routeThenQuote: FindRoute = async (destination, origin = get().origin) => {
    const { originIsKnown, params } = get();
    if (!originIsKnown) {
      throw new Error(
        'Todavía no tenemos tu ubicación. Pulsa el icono GPS o selecciona la salida en el mapa.',
      );
    }
    if (params.quickFlexible) {
      set({ route: null, stage: 'READY', step: 2 });
      return null;
    }
    const route = (await askDirections(origin, destination, 'driving')) ?? null;
    if (get().destination !== destination || (isSearching() && !route)) return route;
    // Another start was chosen on the map meanwhile, and its own way is asked for.
    if (get().originIsPinned && get().origin !== origin) return route;
    routedFrom = origin;
    set({ route });
    if (route && !params.quickUnitId && !isSearching()) {
      await quotes.requestQuotePreview(destination).catch(async (failure) => {
        if (!(await terms.handleTermsRequired(failure))) throw failure;
      });
    }
    if (get().destination !== destination || isSearching()) return route;
    set({ stage: route ? 'READY' : 'PLANNING', ...(route && params.quickUnitId && { step: 2 }) });
    return route;
  };

  /** Plans the way from another start to the same destination. */
  async function rerouteFrom(origin: Coordinates) {
    const { destination, params } = get();
    quotes.drop();
    say('');
    set({ step: 1, pickupChoice: null, quote: null, quotedKey: '' });
    if (!destination || params.quickUnitId || params.demoUnitId) return;
    await routeThenQuote(destination, origin).catch((failure) =>
      say(messageOf(failure, 'No pudimos recalcular el viaje.')),
    );
  }

  /** Asks again for the way to a destination when it never came. */
  async function retryRoute(): Promise<void> {
    const { destination } = get();
    const hasLiveRide = isLiveRideRequest(live.store.getState().ride);
    if (!destination || !isWayMissing(get()) || hasLiveRide) return;
    const isNewest = choices.start();
    say('');
    set({ isRouting: true });
    try {
      await routeThenQuote(destination);
    } catch (failure) {
      if (!isNewest()) return;
      set({ route: null, stage: 'PLANNING' });
      say(messageOf(failure, NO_ROUTE));
    } finally {
      if (isNewest()) set({ isRouting: false });
    }
  }

  /** A passenger who has moved on reads the distance and the minutes from where they are now. */
  async function measureAgain(origin: Coordinates): Promise<void> {
    const { destination, route, stage, originIsPinned, params } = get();
    // A start that was chosen on the map has the whole way planned anew.
    if (originIsPinned && !params.quickUnitId && !params.demoUnitId) return;
    const hasMoved = routedFrom !== null && metersBetween(origin, routedFrom) > MOVED_METERS;
    if (!destination || !route || stage !== 'READY' || !hasMoved) return;
    const again = await askDirections(origin, destination, 'driving').catch(() => undefined);
    if (!again || get().destination !== destination || get().origin !== origin) return;
    routedFrom = origin;
    set({ route: again });
  }

  return {
    routeThenQuote,
    rerouteFrom,
    retryRoute,
    /** Asks for the way again when the connection or the passenger's place is back, or when they have moved. */
    followWay(): () => void {
      const stops = [
        reachability.subscribe((isReachable) => {
          if (isReachable) void retryRoute();
        }),
        follow(
          work.store,
          ({ originIsKnown }) => originIsKnown,
          (isKnown) => {
            if (isKnown) void retryRoute();
          },
        ),
        follow(
          work.store,
          // Who chooses at once is often found only while the first way is still asked for.
          ({ origin, stage }) => [origin, stage] as const,
          ([origin]) => void measureAgain(origin),
        ),
      ];
      return () => stops.forEach((stop) => stop());
    },
  };
}
