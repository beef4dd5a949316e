import { useQueryClient } from '@tanstack/react-query';

import { passengerKeys } from '@/core/data/keys';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import type { SavedPlace } from '@/domain/passengers';

import {
  forgetOldPlaces,
  listOf,
  loadRidePlaces,
  type NewPlace,
  type RecentPlace,
  rememberPlace,
  removePlace,
  type RidePlaces,
  savePlace,
  withRecent,
} from './ridePlaces';

const NONE: RidePlaces = { savedPlaces: [], recent: [], isKnown: false };

/**
 * The passenger's home, work, other places and latest destinations. Without `userId`, those of a
 * guest.
 */
export function useSavedRidePlaces(userId?: string) {
  const cache = useQueryClient();
  const queryKey = [...passengerKeys.savedPlaces, userId ?? ''];
  const query = useScreenQuery({
    queryKey,
    queryFn: () => loadRidePlaces(userId, cache.getQueryData(queryKey)),
    networkMode: 'always', // the device's own places are there without a connection
  });
  const { savedPlaces, recent, isKnown } = query.data ?? NONE;
  function show(change: (places: RidePlaces) => Partial<RidePlaces>): void {
    cache.setQueryData<RidePlaces>(queryKey, (places = NONE) => ({ ...places, ...change(places) }));
    // A read that is under way may predate the change, so repeat it.
    if (cache.isFetching({ queryKey }) > 0) void cache.invalidateQueries({ queryKey });
  }

  async function save(place: NewPlace): Promise<SavedPlace> {
    if (!userId) throw new Error('Inicia sesión para guardar lugares.');
    const created = await savePlace(place);
    const isReplaced = ({ id, kind }: SavedPlace) =>
      id === created.id || (kind === created.kind && kind !== 'CUSTOM');
    show((places) => ({
      savedPlaces: listOf([created, ...places.savedPlaces.filter((each) => !isReplaced(each))]),
    }));
    return created;
  }

  async function removeSavedPlace(id: string): Promise<void> {
    const place = savedPlaces.find((each) => each.id === id);
    if (!id) return;
    // Forget it on the device first, or the device would send the removed place to the service
    // again.
    if (place && place.kind !== 'CUSTOM') await forgetOldPlaces(userId, [place.kind]);
    if (userId && !id.startsWith('local-')) {
      await removePlace(id);
    }
    show((places) => ({ savedPlaces: places.savedPlaces.filter((each) => each.id !== id) }));
  }

  const ofKind = (kind: SavedPlace['kind']) => savedPlaces.find((place) => place.kind === kind);
  const kindOf = (which: string) => (which === 'home' ? 'HOME' : 'WORK');
  return {
    savedPlaces,
    recent,
    isKnown,
    home: ofKind('HOME'),
    work: ofKind('WORK'),
    ready: !query.isFetching,
    reload: query.refetch,

    async savePlace(which: 'home' | 'work', text: string): Promise<void> {
      const address = text.trim();
      const kind = kindOf(which);
      if (address) await save({ label: kind === 'HOME' ? 'Casa' : 'Trabajo', address, kind });
    },
    saveCustomPlace: (place: Omit<NewPlace, 'kind'>) => save({ ...place, kind: 'CUSTOM' }),
    removeSavedPlace,
    removePlace: (which: 'home' | 'work') => removeSavedPlace(ofKind(kindOf(which))?.id ?? ''),

    /** Keeps a destination for the next time. */
    async remember(destination: RecentPlace): Promise<void> {
      const place = { ...destination, address: destination.address.trim() };
      if (!place.address) return;
      show((places) => ({ recent: withRecent(places.recent, place) }));
      const stored = await rememberPlace(userId, place);
      show(() => ({ recent: stored }));
    },
  };
}

export type SavedPlacesStore = ReturnType<typeof useSavedRidePlaces>;
