import { follow } from '@/core/tools/follow';
import { haptics } from '@/device/haptics';
import { openPage } from '@/device/open-page';
import { isOpenProposal } from '@/domain/stopChangeTexts';
import { areNews } from '@/driver/dispatch/offerNews';
import { stopChangePassengers } from '@/driver/journey/figures';
import { createNotedRequests } from '@/driver/journey/notedRequests';

import { isOwned, offersOf } from './figures';
import type { WebState, WebStore } from './state';

/** How long each is shown. If others are waiting, it is shorter. */
const SHOWN_MS = 8000;

/**
 * The requests whose passengers the driver expects to pick up. They are kept while the driver looks
 * at the home, which closes this screen.
 */
const awaited = createNotedRequests();

/**
 * Announces new requests, cancelled pickups, and passengers aboard who want another drop-off. The
 * service sends no notification about requests that this page has loaded, and many browsers can't
 * receive any.
 */
export function createAnnouncements(store: WebStore) {
  const { getState: get, setState: set } = store;
  /** The proposals for another drop-off that the driver has heard. */
  const heard = new Set<string>();

  function ring() {
    haptics.vibrate([0, 300, 160, 300]);
    openPage.ring();
  }

  /** `offered` are the requests that the driver can accept. */
  function announce(words: string, offered: readonly string[] = []) {
    ring();
    set({ announcements: [...get().announcements, { words, offered }] });
  }

  /** Removes what is no longer new, because the driver has accepted it. */
  function dropAccepted(accepted: readonly string[]) {
    const { announcements } = get();
    const left = announcements.filter(
      ({ offered }) => offered.length === 0 || offered.some((id) => !accepted.includes(id)),
    );
    if (left.length < announcements.length) set({ announcements: left });
  }

  function followAnnouncements(): () => void {
    const ends = [
      follow(
        store,
        (state) => (isOwned(state) ? state.journey?.passengers : undefined),
        (passengers = []) => {
          const gone = passengers.filter(
            ({ requestId, status }) => status === 'CANCELLED' && awaited.has(requestId),
          );
          const still = passengers
            .filter(({ status }) => status === 'ASSIGNED')
            .map(({ requestId }) => requestId);
          awaited.remove(passengers.map(({ requestId }) => requestId));
          awaited.add(still);
          dropAccepted(still);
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
            news.map(({ requestId }) => requestId),
          );
        },
      ),
      follow(
        store,
        (state) => (isOwned(state) ? askedChanges(state) : []),
        (proposals) => {
          // The page shows a card for each, so a message isn't needed.
          if (proposals.some((id) => !heard.has(id))) ring();
          for (const id of proposals) heard.add(id);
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
    noteGivenUp: (requestId: string) => awaited.remove([requestId]),
  };
}

/** The proposals for another drop-off that the driver can still answer. */
const askedChanges = (state: WebState) =>
  stopChangePassengers(state)
    .filter(({ stopChange }) => isOpenProposal(stopChange, state.nowMs))
    .map(({ stopChange }) => stopChange.id);
