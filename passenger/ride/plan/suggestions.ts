import { isRefusal } from '@/core/api/ambiguousFailure';
import { read } from '@/core/api/read';
import { follow } from '@/core/tools/follow';
import { messageOf } from '@/core/tools/useAction';
import { metersBetween, pointQuery } from '@/domain/coordinates';
import type { SavedPlace } from '@/domain/passengers';
import type { RecentPlace } from '@/passenger/trayectos/places/ridePlaces';

import { finiteLatLng } from '../places';
import type { PlanTools } from './planTools';
import type { PlaceSuggestion, PlanState } from './state';

/**
 * Places to choose from: saved ones, the latest destination, and suggestions for the typed text.
 */

const TYPED_MS = 320;
const AGAIN_MS = 5000;
const MOST_SUGGESTIONS = 6;
const NOTHING_FOUND = 'No encontramos una dirección. Incluye la ciudad.';

export interface PlaceChip extends Partial<Pick<SavedPlace, 'lat' | 'lng'>> {
  id: string;
  label: string;
  address: string;
  placeId?: string | null;
  kind: SavedPlace['kind'] | 'RECENT';
}

/** Up to four saved places, and the latest destination if it isn't one of them. */
export function placeShortcuts({ savedPlaces, recent }: Pick<PlanState, 'savedPlaces' | 'recent'>) {
  const chips: PlaceChip[] = savedPlaces.slice(0, 4);
  const [latest] = recent;
  if (!latest || chips.some((chip) => isSamePlace(chip, latest))) return chips;
  return [...chips, { ...latest, id: 'recent', label: 'Reciente', kind: 'RECENT' } as const];
}

const SAME_METERS = 60;

/** Compares the coordinates, too, since a whole quarter may have the same address. */
export function isSamePlace(one: RecentPlace, other: RecentPlace): boolean {
  const [a, b] = [one, other].map(({ lat, lng }) => finiteLatLng(lat, lng));
  const isNear = !a || !b || metersBetween(a, b) <= SAME_METERS;
  return isNear && one.address.toLowerCase() === other.address.toLowerCase();
}

/** Asks for suggestions when the passenger pauses typing. Only those for the latest text count. */
export function followTyping({ store, get, set }: PlanTools): () => void {
  function suggest([isSearching, query]: ReturnType<typeof searching>) {
    if (!isSearching) {
      set({ suggestions: [], isSuggesting: false, searchProblem: '' });
      return undefined;
    }
    let isWanted = true;
    let timer = setTimeout(() => void ask(), TYPED_MS);
    async function ask() {
      set({ isSuggesting: true });
      const input = `input=${encodeURIComponent(query)}&${pointQuery(get().origin)}`;
      const found = await read<PlaceSuggestion[] | null>(`/maps/autocomplete?${input}`, {
        retry: false,
      }).then(
        (rows) => ({
          suggestions: (rows ?? []).slice(0, MOST_SUGGESTIONS),
          searchProblem: rows?.length ? '' : NOTHING_FOUND,
        }),
        (failure) => {
          if (isWanted && !isRefusal(failure)) timer = setTimeout(() => void ask(), AGAIN_MS);
          return { suggestions: [], searchProblem: messageOf(failure) };
        },
      );
      if (isWanted) set({ ...found, isSuggesting: false });
    }
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }

  return follow(store, searching, suggest);
}

const searching = ({ query, destination, origin }: PlanState) => {
  const text = query.trim();
  const isSearching = destination === null && text.length >= 2;
  return [isSearching, text, origin.latitude, origin.longitude] as const;
};
