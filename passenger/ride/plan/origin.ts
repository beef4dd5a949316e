import { createNewest } from '@/core/tools/newest';
import { type Coordinates, metersBetween } from '@/domain/coordinates';
import { isPlaceName, needsPlaceResolution } from '@/domain/placeLabels';
import { getLocationResult, getSharedLocationResult } from '@/passenger/maps/deviceLocation';
import { resolvePlaceLabel } from '@/passenger/maps/resolvePlaceLabel';

import { isValidCoordinate, shortAddress } from '../places';
import type { PlanTools } from './planTools';
import { isQuoteValid } from './quoteFigures';

const HERE = 'Tu ubicación actual';
const NOT_FOUND = 'No pudimos obtener tu ubicación. Toca GPS para reintentar.';
/**
 * A new position this close counts as the same pickup. Even a phone that doesn't move gets slightly
 * different positions, but a price is valid for one point only.
 */
const SAME_METERS = 15;
/**
 * The same for the last steps, where the passenger has already seen the price. The request uses the
 * phone's position at that moment anyway, and tells the passenger if the price has changed.
 */
const SAME_ONCE_PRICED_METERS = 60;

/** The pickup: the phone's position, until the passenger chooses a place on the map. */
export function createOrigin({ get, set }: PlanTools) {
  /**
   * Leaving the screen also ends the search for a position, so that a late one doesn't move the
   * pickup of a planned trip.
   */
  const searches = createNewest();

  function stand(found: Coordinates, label: string) {
    const { origin, originIsKnown, originLabel, step } = get();
    const isPriced = step >= 3 && isQuoteValid(get());
    const reach = isPriced ? SAME_ONCE_PRICED_METERS : SAME_METERS;
    const isSame = originIsKnown && metersBetween(origin, found) <= reach;
    set({
      origin: isSame ? origin : found,
      originIsKnown: true,
      // Keep the name of the place if this position has none.
      originLabel: isSame && !isPlaceName(label) ? originLabel : shortAddress(label, HERE),
      isLocating: false,
    });
  }

  async function locateOrigin(force = false): Promise<void> {
    if (force) set({ originIsPinned: false, originIsKnown: false });
    else if (get().originIsPinned) return;
    await search(searches.start());
  }

  async function search(isNewest: () => boolean, isWanted = true) {
    const shared = getSharedLocationResult();
    if (shared) stand(shared.coords, shared.label);
    else set({ isLocating: true });

    const found = await getLocationResult({ isWanted });
    if (!isNewest()) return;
    if (found.coords && isValidCoordinate(found.coords)) {
      stand(found.coords, found.label);
      // On a slow connection, the position comes without the name of the place. While the app starts,
      // even the next lookup may wait behind other calls for too long.
      for (let tries = 0; tries < 2 && !isPlaceName(get().originLabel); tries += 1) {
        const name = await resolvePlaceLabel(found.coords, HERE);
        // A ride that has begun meanwhile brings its own name.
        if (!isNewest() || isPlaceName(get().originLabel)) return;
        set({ originLabel: shortAddress(name, HERE) });
      }
      return;
    }
    set({
      isLocating: false,
      ...(!shared && { originIsKnown: false, originLabel: found.label || NOT_FOUND }),
    });
  }

  async function pinOrigin(origin: Coordinates, label: string): Promise<void> {
    const isNewest = searches.start();
    const shown = shortAddress(label, 'Punto de recogida');
    set({
      origin,
      originIsKnown: true,
      originIsPinned: true,
      isLocating: false,
      originLabel: shown,
    });
    if (!needsPlaceResolution(label) && isPlaceName(label)) return;
    const resolved = await resolvePlaceLabel(origin, shown);
    if (isNewest()) set({ originLabel: resolved });
  }

  return {
    locateOrigin,
    pinOrigin,
    /**
     * Looks for a new position although the passenger hasn't asked for one. Therefore, it neither
     * asks for the permission nor ends a search that is still asking for it.
     */
    async lookAgain(): Promise<void> {
      if (!get().originIsPinned) await search(searches.join(), false);
    },
    stopLocating: searches.drop,
  };
}
export type Origin = ReturnType<typeof createOrigin>;
