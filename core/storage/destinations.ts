import { ridePlacesKey, USER_KEY } from './keys';
import { deleteStoredItem, getStoredItem, setStoredItem } from './secureItems';

/**
 * Whoever opens this device next must not read where the account that leaves has gone. To be called while the
 * account is still stored; never fails.
 */
export async function forgetDestinations(): Promise<void> {
  try {
    const user = JSON.parse((await getStoredItem(USER_KEY)) ?? 'null') as { id?: string } | null;
    if (!user?.id) return;
    const key = ridePlacesKey(user.id);
    const kept = await getStoredItem(key);
    if (!kept) return;
    // A home that the service doesn't know yet stays.
    const { recent: _recent, ...places } = JSON.parse(kept) as Record<string, unknown>;
    if (Object.keys(places).length === 0) await deleteStoredItem(key);
    else await setStoredItem(key, JSON.stringify(places));
  } catch {
    // The session goes all the same.
  }
}
