import { PREFERRED_MODE_KEY } from '@/core/storage/keys';
import { getStoredItem, setStoredItem } from '@/core/storage/secureItems';

export type PreferredMode = 'driver' | 'passenger';

/** The mode last chosen on this device, whoever chose it; null when there is none to trust. */
export async function getPreferredMode(): Promise<PreferredMode | null> {
  const stored = await getStoredItem(PREFERRED_MODE_KEY);
  return stored === 'driver' || stored === 'passenger' ? stored : null;
}

export const setPreferredMode = (mode: PreferredMode) => setStoredItem(PREFERRED_MODE_KEY, mode);
