import { follow } from '@/core/tools/follow';
import { haptics } from '@/device/haptics';
import { openPage } from '@/device/open-page';
import { areNews } from '@/driver/dispatch/offerNews';

import { isOwned, offersOf } from './figures';
import type { WebStore } from './state';

/** How long each is shown. If others are waiting, it is shorter. */
const SHOWN_MS = 8000;

/**
 * Announces new requests, and pickups that are cancelled. The service sends no notification about
 * requests that this page has loaded, and many browsers can't receive any.
 */
export function createAnnouncements(store: WebStore) {
  const { getState: get, setState: set } = store;
  /** The requests whose pickup the driver has given up. */
  const givenUp = new Set<string>();
  let awaited = new Set<string>();

  function announce(words: string) {
    haptics.vibrate([0, 300, 160, 300]);
    openPage.ring();
    set({ announcements: [...get().announcements, words] });
  }

  function followAnnouncements(): () => void {
    const ends = [
      follow(
        store,
        (state) => (isOwned(state) ? state.journey?.passengers : undefined),
        (passengers = []) => {
          const gone = passengers.filter(
            ({ requestId, status }) =>
              status === 'CANCELLED' && awaited.has(requestId) && !givenUp.has(requestId),
          );
          const still = passengers.filter(({ status }) => status === 'ASSIGNED');
          awaited = new Set(still.map(({ requestId }) => requestId));
          for (const { passengerName } of gone) announce(`Viaje cancelado · ${passengerName}`);
        },
      ),
      follow(
        store,
        (state) => offersOf(state).map(({ requestId }) => requestId),
        () => {
          const news = offersOf(get()).filter(({ requestId }) => areNews([requestId]));
          const [first] = news;
          if (!first) return;
          announce(
            news.length > 1
              ? `${news.length} solicitudes nuevas`
              : `Nueva solicitud · ${first.pickup.label}`,
          );
        },
      ),
      follow(
        store,
        ({ announcements }) => announcements,
        ({ length }) => {
          if (length === 0) return undefined;
          const timer = setTimeout(
            () => set({ announcements: get().announcements.slice(1) }),
            SHOWN_MS / length,
          );
          return () => clearTimeout(timer);
        },
      ),
    ];
    return () => ends.forEach((end) => end());
  }

  return {
    followAnnouncements,
    /** Notes that the driver has given up a pickup. They needn't be told of that. */
    noteGivenUp: (requestId: string) => void givenUp.add(requestId),
  };
}
