import { between, distanceMeters, nearestOnLine } from '@/domain/geometry';
import type { Point } from '@/domain/geometry';
import type { SavedPlace } from '@/domain/passengers';
import { normalizeLocationName } from '@/domain/venezuelanPlaces';

import { areaOf, PLACES, pointOf, streetNear } from './places';
import type { TownPlace } from './places';

/** A place that can be searched for. */
export interface KnownPlace {
  id: string;
  name: string;
  address: string;
  point: Point;
  /** Whether the passenger has saved it. */
  isOwn?: boolean;
}

interface Entry extends KnownPlace {
  /** The name, as words without accents, with and without the optional ones. */
  names: string[];
  /** The same of the name and the address. */
  texts: string[];
  words: string[];
}

const entryOf = (place: KnownPlace): Entry => {
  const names = plainTexts(place.name);
  const texts = [...names, ...plainTexts(place.address)];
  return { ...place, names, texts, words: [...new Set(texts.join(' ').split(' '))] };
};

const plainTexts = (text: string) => {
  const words = wordsOf(text);
  return [words, words.filter(isTelling)].map((each) => each.join(' '));
};

const wordsOf = (text: string) =>
  normalizeLocationName(text)
    .replace(/\bavda\b/g, 'avenida')
    .replace(/\bc\.? ?c\b/g, 'centro comercial')
    .split(/[^a-z0-9]+/)
    .filter(Boolean);

/**
 * People add or leave out these words: "Urb. La Floresta", "Plaza Bolívar de Maturín". A "d" is a
 * "de" that is still being typed.
 */
const OPTIONAL = /^(d|de|del|el|la|las|los|en|urb|urbanizacion|sector|barrio|maturin)$/;
const isTelling = (word: string) => !OPTIONAL.test(word);

const GRID_METERS = 150;
const METERS_PER_DEGREE = 111_195;

/**
 * A street in each of the quarters that it crosses. Places some blocks away are called after it, too,
 * so this looks at a grid of points all over the town. Each address leads to the point on the street
 * that is nearest to the middle of its places.
 */
function addressesOnStreets(): KnownPlace[] {
  const found = new Map<string, { street: TownPlace; middle: Point; count: number }>();
  const corners = PLACES.flatMap(({ line }) => line);
  const [lats, lngs] = [corners.map(({ lat }) => lat), corners.map(({ lng }) => lng)];
  const step = GRID_METERS / METERS_PER_DEGREE;
  const margin = 5 * step;
  for (let lat = Math.min(...lats) - margin; lat < Math.max(...lats) + margin; lat += step) {
    for (let lng = Math.min(...lngs) - margin; lng < Math.max(...lngs) + margin; lng += step) {
      const street = streetNear({ lat, lng });
      if (!street) continue;
      const address = `${street.name}, ${areaOf(street, { lat, lng })}`;
      const { middle, count } = found.get(address) ?? { middle: { lat, lng }, count: 0 };
      const moved = between(middle, { lat, lng }, 1 / (count + 1));
      found.set(address, { street, middle: moved, count: count + 1 });
    }
  }
  return [...found].map(([address, { street, middle }]) => ({
    id: `lugar-${wordsOf(address).join('-')}`,
    name: street.name,
    address,
    point: nearestOnLine(street.line, middle).point,
  }));
}

let town: Entry[] | undefined;
/** Everything in the town that can be searched for. It never changes, so it is prepared once. */
function townEntries(): Entry[] {
  town ??= [
    ...PLACES.filter(({ kind }) => kind !== 'route').map((place) =>
      entryOf({
        id: place.id,
        name: place.name,
        address: `${place.name}, ${areaOf(place)}`,
        point: pointOf(place),
      }),
    ),
    // Without names, since all parts of a street would come before a home on it.
    ...addressesOnStreets().map((part) => ({ ...entryOf(part), names: [] })),
  ];
  return town;
}

const own = new WeakMap<SavedPlace, Entry>();
/** The saved places with coordinates, prepared only once, since the app searches at each letter. */
function ownEntries(saved: readonly SavedPlace[]): Entry[] {
  return saved.flatMap((place) => {
    const { id, label: name, address, lat, lng } = place;
    if (lat === undefined || lng === undefined) return [];
    const entry =
      own.get(place) ?? entryOf({ id, name, address, point: { lat, lng }, isOwn: true });
    own.set(place, entry);
    return entry;
  });
}

export const findPlace = (id: string, saved: readonly SavedPlace[]): KnownPlace | undefined =>
  [...ownEntries(saved), ...townEntries()].find((place) => place.id === id);

/** Some type the state and the country, too. A street is also called "Monagas". */
const AFTER_TOWN = /(?<=\bmaturin)[^a-z]+((estado|edo)[^a-z]+)?monagas\b([^a-z]+venezuela\b)?/g;

/** The landmark in a text such as "Sector Plaza Bolívar, Avenida Bolívar". */
const LANDMARK = /^\s*sector\s([^,]+),/i;

/** Longer than any address. Each word is compared with those of all places. */
const LONGEST_TEXT = 300;

/**
 * Places that match every word of a text that isn't optional. First come those whose name begins with
 * the whole text, so that a home near a square doesn't replace the square, and then those whose
 * address begins with it. Then come those for which this is true without the optional words, in the
 * same order, and the others. In each group, the passenger's own places come first, and then the
 * nearest ones. If nothing matches, a text that names a sector finds its landmark.
 */
export function searchPlaces(
  text: string,
  { near, saved = [] }: { near?: Point; saved?: readonly SavedPlace[] } = {},
): KnownPlace[] {
  const short = normalizeLocationName(text.slice(0, LONGEST_TEXT)).replace(AFTER_TOWN, '');
  const typed = wordsOf(short);
  const telling = typed.filter(isTelling);
  const words = [...new Set(telling.length > 0 ? telling : typed)];
  if (words.length === 0) return [];
  const names = [typed, telling].map((each) => each.join(' '));
  const isNamed = ({ texts }: Entry, name: string) =>
    texts.some((known) => known.startsWith(name) || `${name} `.startsWith(`${known} `));
  const groupOf = (place: Entry) => {
    const matches = names.flatMap((name) => [
      place.names.some((known) => known.startsWith(name)),
      isNamed(place, name),
    ]);
    return matches.includes(true) ? matches.indexOf(true) : matches.length;
  };

  const found = [...ownEntries(saved), ...townEntries()]
    .filter((place) => words.every((word) => place.words.some((known) => known.startsWith(word))))
    .map((place) => ({
      place,
      rank: 2 * groupOf(place) + (place.isOwn ? 0 : 1),
      meters: near ? distanceMeters(place.point, near) : 0,
    }))
    .toSorted((a, b) => a.rank - b.rank || a.meters - b.meters)
    .map(({ place }) => place);
  const landmark = LANDMARK.exec(text)?.[1];
  return found.length === 0 && landmark ? searchPlaces(landmark, { near }) : found;
}
