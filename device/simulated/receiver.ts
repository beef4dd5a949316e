import type { Fix } from '@/device/location/types';
import { TOWN_CENTER } from '@/domain/coordinates';

import { kept } from './phone';

export interface Place {
  latitude: number;
  longitude: number;
  speed: number | null;
  heading: number | null;
  accuracy: number | null;
}

const MIDDLE_OF_MATURIN: Place = {
  ...TOWN_CENTER,
  speed: 0,
  heading: null,
  accuracy: 8,
};

const place = kept<Place>('place', MIDDLE_OF_MATURIN);
const lastFix = kept<Fix | null>('lastFix', null);
const followers = new Set<(fix: Fix) => unknown>();

/**
 * The phone's position receiver, which feeds the app's watches and its background updates alike.
 */
export const receiver = {
  /** A new reading, which the phone remembers. */
  read(): Fix {
    const fix = { ...place.read(), timestamp: Date.now() };
    lastFix.write(fix);
    return fix;
  },
  remembered: () => lastFix.read(),
  /** Resolves when all followers have handled the new position. */
  async moveTo(next: Place): Promise<void> {
    place.write(next);
    const fix = receiver.read();
    await Promise.all(Array.from(followers, (follow) => follow(fix)));
  },
  follow(follower: (fix: Fix) => unknown): () => void {
    followers.add(follower);
    return () => void followers.delete(follower);
  },
};
