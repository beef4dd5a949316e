/*
 * Filters the lists of the pickers by a typed text. Both sides are normalized first, and any part
 * of a name may match.
 */
import { type PayoutBank, VENEZUELA_BANKS } from '@/domain/driverApplication';
import { normalizeLocationName } from '@/domain/venezuelanPlaces';

export const matchingPlaces = (places: readonly string[], search: string) => {
  const wanted = normalizeLocationName(search);
  return places.filter((name) => normalizeLocationName(name).includes(wanted));
};

/** Finds banks by name, code or alias. */
export function matchingBanks(search: string): readonly PayoutBank[] {
  // If nothing remains of the search, every bank matches.
  const wanted = normalizeLocationName(search);
  return VENEZUELA_BANKS.filter(({ name, code, aliases = '' }) =>
    normalizeLocationName(`${name} ${code} ${aliases}`).includes(wanted),
  );
}
