import { follow } from '@/core/tools/follow';
import type { createNewest } from '@/core/tools/newest';
import { messageOf } from '@/core/tools/useAction';
import { reachability } from '@/device/reachability';
import { type Coordinates, metersBetween } from '@/domain/coordinates';

import { askDirections } from '../directions';
import { isLiveRideRequest } from '../stage';
import type { FindRoute, PlanTools } from './planTools';
import type { Quotes } from './quotes';
import type { PlannerPlace, PlanState } from './state';
import type { Terms } from './terms';

export const NO_ROUTE = 'No pudimos calcular el viaje.';

/**
 * The passenger has moved if their position is farther away than this. Anything less may only be an
 * inaccurate position.
 */
const MOVED_METERS = 150;

/**
 * Whether the route to the destination is missing, so that the passenger can only go on by trying
 * again.
 */
export const isWayMissing = ({ destination, route, isRouting, stage, params }: PlanState) =>
  destination !== null &&
  route === null &&
  !isRouting &&
  stage === 'PLANNING' &&
  !params.quickFlexible;

/**
 * The driving route from the pickup to the destination. `choices` is shared with the choice of a
 * destination, since only the last one counts.
 */
export function createWay(
  tools: PlanTools,
  quotes: Quotes,
  terms: Terms,
  choices: ReturnType<typeof createNewest>,
) {
  const { live, get, set, say } = tools;
  let routedFrom: Coordinates | null = null;
  /**
   * Whether the passenger has already sent a request, with the previous route. It asks for its own
   * price, and a new route must not end its search.
   */
  const isSearching = () => get().stage === 'SEARCHING';
  /**
   * Whether another pickup has been chosen on the map meanwhile. Its route is requested separately.
   */
  const isPickupReplaced = (origin: Coordinates) => get().originIsPinned && get().origin !== origin;

  const routeThenQuote: FindRoute = (destination, origin = get().origin) =>
    findWay(destination, origin).catch((failure) => {
      // A late failure must not remove the trip from the pickup that was chosen meanwhile.
      if (isPickupReplaced(origin)) return null;
      throw failure;
    });

  async function findWay(destination: PlannerPlace, origin: Coordinates) {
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
    if (isPickupReplaced(origin)) return route;
    routedFrom = origin;
    set({ route });
    if (route && !params.quickUnitId && !isSearching()) {
      await quotes.requestQuotePreview(destination).catch(async (failure) => {
        if (!(await terms.handleTermsRequired(failure))) throw failure;
      });
    }
    if (get().destination !== destination || isSearching()) return route;
    // Another attempt may have failed meanwhile, and removed the route.
    const isFound = get().route !== null;
    set({
      stage: isFound ? 'READY' : 'PLANNING',
      ...(isFound && params.quickUnitId && { step: 2 }),
    });
    return route;
  }

  /** Plans the trip from another pickup to the same destination. */
  async function rerouteFrom(origin: Coordinates) {
    const { destination, params } = get();
    quotes.drop();
    say('');
    set({ step: 1, pickupChoice: null, quote: null, quotedKey: '' });
    if (!destination || params.quickUnitId || params.demoUnitId) return;
    const isNewest = choices.join();
    await routeThenQuote(destination, origin).catch((failure) => {
      if (!isNewest()) return;
      // This trip has never had a price. Without a route, the passenger can try again.
      if (get().stage === 'PLANNING') set({ route: null });
      say(messageOf(failure, 'No pudimos recalcular el viaje.'));
    });
    // The route from the former pickup may still be loading, but nobody needs it any more.
    if (isNewest() && !isPickupReplaced(origin)) set({ isRouting: false });
  }

  /** Requests the route to the destination again if it is missing. */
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

  /** Updates the distance and the duration when the passenger has moved. */
  async function measureAgain(origin: Coordinates): Promise<void> {
    const { destination, route, stage, originIsPinned, params } = get();
    // When a pickup is chosen on the map, `rerouteFrom` plans the whole trip again instead.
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
    /**
     * Requests the route again when the connection or the passenger's position is back, or when the
     * passenger has moved.
     */
    followWay(): () => void {
      const stops = [
        reachability.subscribe((isReachable) => {
          if (isReachable) void retryRoute();
        }),
        follow(
          tools.store,
          ({ originIsKnown }) => originIsKnown,
          (isKnown) => {
            if (isKnown) void retryRoute();
          },
        ),
        follow(
          tools.store,
          // If the passenger chooses a destination at once, their new position often arrives while
          // the first route is still loading. So check again when the stage changes.
          ({ origin, stage }) => [origin, stage] as const,
          ([origin]) => void measureAgain(origin),
        ),
      ];
      return () => stops.forEach((stop) => stop());
    },
  };
}
