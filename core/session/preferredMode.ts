import { PREFERRED_MODE_KEY } from '@/core/storage/keys';
import { getStoredItem, setStoredItem } from '@/core/storage/secureItems';

export type PreferredMode = 'driver' | 'passenger';

/** The mode that was last chosen on this device, by any user. Null if there is none. */
export async function getPreferredMode(): Promise<PreferredMode | null> {
  const stored = await getStoredItem(PREFERRED_MODE_KEY);
  return stored === 'driver' || stored === 'passenger' ? stored : null;
}

export const setPreferredMode = (mode: PreferredMode) => setStoredItem(PREFERRED_MODE_KEY, mode);
