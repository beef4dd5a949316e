import { createNewest } from '@/core/tools/newest';
import { type Coordinates, metersBetween } from '@/domain/coordinates';
import { needsPlaceResolution } from '@/domain/placeLabels';
import { getLocationResult, getSharedLocationResult } from '@/passenger/maps/deviceLocation';
import { resolvePlaceLabel } from '@/passenger/maps/resolvePlaceLabel';

import { isValidCoordinate, shortAddress } from '../places';
import { isQuoteValid } from './quoteFigures';
import type { PlanWork } from './work';

const HERE = 'Tu ubicación actual';
const NOT_FOUND = 'No pudimos obtener tu ubicación. Toca GPS para reintentar.';
/**
 * A start this near counts as the same. A phone at rest is never measured twice at one point, and a price counts
 * for one point alone.
 */
const SAME_METERS = 15;
/**
 * On the last pages, where the passenger has seen the price. The request takes the phone's place of that moment
 * anyway, and says so when that costs more.
 */
const SAME_ONCE_PRICED_METERS = 60;
const UNNAMED = /^(punto de recogida|última ubicación disponible)$/i;

/** Where the passenger wants to be fetched: the phone's place, until one is chosen on the map. */
export function createOrigin({ get, set }: PlanWork) {
  /** A search also ends when the screen is left: a late position doesn't move a trip that is being planned. */
  const searches = createNewest();

  function stand(found: Coordinates, label: string) {
    const { origin, originIsKnown, step } = get();
    const isPriced = step >= 3 && isQuoteValid(get());
    const reach = isPriced ? SAME_ONCE_PRICED_METERS : SAME_METERS;
    const isSame = originIsKnown && metersBetween(origin, found) <= reach;
    set({
      origin: isSame ? origin : found,
      originIsKnown: true,
      originLabel: shortAddress(label, HERE),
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
      // The phone's position comes with the name of the place.
      stand(found.coords, found.label);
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
    if (!needsPlaceResolution(label) && !UNNAMED.test(label.trim())) return;
    const resolved = await resolvePlaceLabel(origin, shown);
    if (isNewest()) set({ originLabel: resolved });
  }

  return {
    locateOrigin,
    pinOrigin,
    /** Nobody has asked for it, and it ends no search whose question for the permission is still open. */
    async lookAgain(): Promise<void> {
      if (!get().originIsPinned) await search(searches.join(), false);
    },
    stopLocating: searches.drop,
  };
}
export type Origin = ReturnType<typeof createOrigin>;
