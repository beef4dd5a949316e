import { read } from '@/core/api/read';
import { settled } from '@/core/api/settled';
import { tell } from '@/core/api/tell';
import { ridePlacesKey } from '@/core/storage/keys';
import { storage } from '@/core/storage/secureItems';
import { identifiedRows } from '@/core/tools/rows';
import type { SavedPlace } from '@/domain/passengers';

/** The places of one account. Some are stored by the service, some only on this device. */
export interface RidePlaces {
  savedPlaces: SavedPlace[];
  /** The latest destinations, newest first. */
  recent: RecentPlace[];
  /** Whether the service has sent its places. Until then, it isn't known how many there are. */
  isKnown: boolean;
}

/** An address alone may mean a whole quarter, but older versions stored nothing else. */
export type RecentPlace = Pick<SavedPlace, 'address' | 'lat' | 'lng'>;

export type NewPlace = Omit<SavedPlace, 'id'>;

/** What the device stores. `home` and `work` date from before the service kept places. */
interface Kept {
  recent?: unknown;
  home?: { address?: string };
  work?: { address?: string };
}

const MOST_PLACES = 12;
const MOST_RECENT = 5;

const OLD_PLACES = [
  { field: 'home', kind: 'HOME', label: 'Casa' },
  { field: 'work', kind: 'WORK', label: 'Trabajo' },
] as const;

const hasWords = (text: unknown): text is string => typeof text === 'string' && text.trim() !== '';

/**
 * At most `MOST_PLACES` of the rows, which come newest first. Home and work are always included,
 * however many places were saved since.
 */
export function listOf(rows: unknown): SavedPlace[] {
  const places = identifiedRows<SavedPlace>(rows).filter(({ address }) => hasWords(address));
  const isOther = ({ kind }: SavedPlace) => kind === 'CUSTOM';
  const own = places.filter((place) => !isOther(place)).length;
  const others = places.filter(isOther).slice(0, Math.max(0, MOST_PLACES - own));
  return places.filter((place) => !isOther(place) || others.includes(place)).slice(0, MOST_PLACES);
}

export const withRecent = (recent: readonly RecentPlace[], place: RecentPlace): RecentPlace[] => {
  const lower = place.address.toLowerCase();
  const others = recent.filter(({ address }) => address.toLowerCase() !== lower);
  return [place, ...others].slice(0, MOST_RECENT);
};

const recentOf = ({ recent }: Kept): RecentPlace[] =>
  (Array.isArray(recent) ? recent : [])
    .map((place: unknown) => (typeof place === 'string' ? { address: place } : place))
    .filter((place): place is RecentPlace => hasWords((place as RecentPlace | null)?.address))
    .slice(0, MOST_RECENT);

async function readKept(userId?: string): Promise<Kept> {
  try {
    const kept: unknown = JSON.parse((await storage.getItemAsync(ridePlacesKey(userId))) ?? '{}');
    return kept && typeof kept === 'object' ? kept : {};
  } catch {
    return {};
  }
}

let lastChange: Promise<unknown> = Promise.resolve();

/**
 * Runs changes one after another, each on the result of the last, so that two screens can't undo
 * each other's changes.
 */
function changeKept(userId: string | undefined, change: (kept: Kept) => Kept): Promise<Kept> {
  const changed = lastChange.then(async () => {
    const kept = change(await readKept(userId));
    await storage.setItemAsync(ridePlacesKey(userId), JSON.stringify(kept));
    return kept;
  });
  lastChange = changed.catch(() => undefined);
  return changed;
}

export const rememberPlace = async (userId: string | undefined, place: RecentPlace) =>
  recentOf(
    await changeKept(userId, (kept) => ({ ...kept, recent: withRecent(recentOf(kept), place) })),
  );

/**
 * Removes the old home and work from the device, so that a place that was removed isn't sent to the
 * service again.
 */
export const forgetOldPlaces = (userId: string | undefined, kinds: readonly SavedPlace['kind'][]) =>
  changeKept(userId, (kept) => {
    const left = { ...kept };
    for (const { field, kind } of OLD_PLACES) if (kinds.includes(kind)) delete left[field];
    return left;
  });

const oldPlacesOf = (kept: Kept): SavedPlace[] =>
  OLD_PLACES.flatMap(({ field, kind, label }) => {
    const address = kept[field]?.address;
    return hasWords(address) ? [{ id: `local-${field}`, label, address, kind }] : [];
  });

const PLACES = '/client/saved-places';
const readPlaces = async () => listOf(await read(PLACES, { retry: false }));

export const savePlace = (place: NewPlace, once = false): Promise<SavedPlace> =>
  settled(tell<SavedPlace>(PLACES, place, { once }), async () =>
    (await readPlaces()).find(
      ({ kind, label, address, lat, lng }) =>
        kind === place.kind &&
        label === place.label &&
        address === place.address &&
        lat === place.lat &&
        lng === place.lng,
    ),
  );

export const removePlace = (id: string) =>
  settled(tell(`${PLACES}/${encodeURIComponent(id)}`, {}, { method: 'DELETE' }), async () =>
    (await readPlaces()).some((place) => place.id === id) ? undefined : true,
  );

/** `known` is what remains if the service can't be reached. */
export async function loadRidePlaces(
  userId: string | undefined,
  known: RidePlaces | undefined,
): Promise<RidePlaces> {
  const kept = await readKept(userId);
  const [old, recent] = [oldPlacesOf(kept), recentOf(kept)];
  if (!userId) return { savedPlaces: old, recent, isKnown: true };
  try {
    const savedPlaces = await withOldPlaces(userId, await readPlaces(), old);
    return { savedPlaces, recent, isKnown: true };
  } catch {
    return known?.isKnown ? { ...known, recent } : { savedPlaces: old, recent, isKnown: false };
  }
}

/**
 * Moves the places that only the device has to the service, unless it already has one of the same
 * kind.
 */
async function withOldPlaces(
  userId: string,
  places: SavedPlace[],
  old: readonly SavedPlace[],
): Promise<SavedPlace[]> {
  if (old.length === 0) return places;

  const moved: SavedPlace[] = [];
  const settled: SavedPlace['kind'][] = [];
  for (const place of old) {
    const { id: _id, ...own } = place;
    const isKnown = places.some(({ kind }) => kind === place.kind);
    // A place that can't be moved now stays on the device and on the screen.
    const created = isKnown ? null : await savePlace(own, true).catch(() => place);
    if (created) moved.push(created);
    if (created !== place) settled.push(place.kind);
  }
  if (settled.length > 0) await forgetOldPlaces(userId, settled).catch(() => undefined);
  return listOf([...moved, ...places]);
}
