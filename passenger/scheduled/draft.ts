import { onAccountLeft } from '@/core/session/session';
import { scheduleDay } from '@/domain/venezuelaTime';

import { type Booking, type End, firstWishes, tripKey, type Wishes } from './wishes';

/** What the passenger has entered for a reservation and not booked yet. */
export interface Draft {
  wishes: Wishes;
  /** The day on which it was entered. */
  day: string;
  /**
   * A booking without an answer so far, and the wishes that it was made for. Without asking for it first, a second
   * one could book the same rides twice.
   */
  unsettled: { booking: Booking; key: string } | null;
}

let kept: Draft | null = null;
onAccountLeft(() => keepDraft(null));

/** The screen closes when its passenger goes to recharge and comes back by another way. */
export function keepDraft(draft: Draft | null): void {
  kept = draft;
}

/** What the screen begins with. A trip that is handed to it takes the place of another one, with all its wishes. */
export function lastDraft(trip: Pick<Wishes, End> | null, now: number): Draft {
  const isSame = kept && (!trip || tripKey(trip, '') === tripKey(kept.wishes, ''));
  if (kept && isSame) return kept;
  return { wishes: firstWishes(now), day: scheduleDay(now), unsettled: kept?.unsettled ?? null };
}
