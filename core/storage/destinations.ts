import { ridePlacesKey, USER_KEY } from './keys';
import { deleteStoredItem, getStoredItem, setStoredItem } from './secureItems';

/**
 * Forgets the destinations of the account that signs out, so that the next user of this device
 * can't read them. Call it while the account is still stored; it never fails.
 */
export async function forgetDestinations(): Promise<void> {
  try {
    const user = JSON.parse((await getStoredItem(USER_KEY)) ?? 'null') as { id?: string } | null;
    if (!user?.id) return;
    const key = ridePlacesKey(user.id);
    const kept = await getStoredItem(key);
    if (!kept) return;
    // Keep a home or workplace that an earlier version has stored: the service may not have it yet.
    const { recent: _recent, ...places } = JSON.parse(kept) as Record<string, unknown>;
    if (Object.keys(places).length === 0) await deleteStoredItem(key);
    else await setStoredItem(key, JSON.stringify(places));
  } catch {
    // A failure here must not stop the sign-out.
  }
}
