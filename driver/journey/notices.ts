import { follow, type Followed } from '@/core/tools/follow';
import { codeOf } from '@/domain/tripPayment';

import { type Running, selectedPassenger, stopNoticePassengers, waitingNotice } from './figures';
import { electronic, newElectronicPayments } from './passengers';
import { keltoPaymentAmount, keltoPaymentLabel } from './paymentTexts';

export interface PaymentAlert {
  /** Id of the request. */
  id: string;
  name: string;
  avatarUrl: string | null;
  amount: string;
  method: string;
}

export interface News extends Omit<Running, 'operation'> {
  paymentAlerts: readonly PaymentAlert[];
}

interface Options<State extends News> {
  store: Followed<State>;
  get(): State;
  set(patch: Partial<News>): void;
  /** Whether the driver works on this device. If this function is missing, they do. */
  isOwn?(state: State): boolean;
  /**
   * Whether the driver can read messages: the unit stands still, and nothing else covers the
   * screen.
   */
  mayRead(state: State): boolean;
  feelStop(): void;
  feelPayment(): void;
}

/**
 * Messages about passengers. The driver feels them at once, but they open only when the driver can
 * read them.
 */
export function createNotices<State extends News>(options: Options<State>) {
  const { store, get, set, isOwn = () => true, mayRead } = options;
  const felt = new Set<string>();
  const knownStatuses = new Map<string, string>();
  const alerted = new Set<string>();

  /** Set both at once. Otherwise the next request would take this one's place in between. */
  const putAway = (noticeId: string | undefined, selectedPassengerId: string | null) =>
    set({
      selectedPassengerId,
      ...(noticeId && { openedNotices: [...get().openedNotices, noticeId] }),
    });

  function feelNotices() {
    for (const { notice } of stopNoticePassengers(get())) {
      if (notice.status !== 'REQUESTED' || felt.has(notice.id)) continue;
      felt.add(notice.id);
      options.feelStop();
    }
  }

  function announcePayments({ journey, nowMs }: News) {
    const passengers = journey?.passengers ?? [];
    const news = newElectronicPayments(knownStatuses, passengers, nowMs).filter(
      ({ requestId }) => !alerted.has(requestId),
    );
    for (const passenger of passengers) {
      const { requestId, paymentStatus } = passenger;
      if (requestId && electronic(passenger)) knownStatuses.set(requestId, codeOf(paymentStatus));
    }
    if (news.length === 0) return;
    for (const { requestId } of news) alerted.add(requestId);
    const alerts = news.map((passenger) => ({
      id: passenger.requestId,
      name: passenger.passengerName || 'Pasajero',
      avatarUrl: passenger.passengerAvatarUrl,
      amount: keltoPaymentAmount(passenger),
      method: keltoPaymentLabel(passenger.paymentMethod),
    }));
    set({ paymentAlerts: [...get().paymentAlerts, ...alerts] });
    options.feelPayment();
  }

  function followNews(): () => void {
    const stops = [
      follow(
        store,
        (state) => (isOwn(state) ? state.journey : null),
        (journey) => {
          if (!journey) return;
          feelNotices();
          announcePayments(get());
        },
      ),
      follow(store, isSelectionGone, (isGone) => {
        if (isGone) set({ selectedPassengerId: null });
      }),
      follow(
        store,
        (state) => {
          const waiting = waitingNotice(state);
          // If the driver is already looking at this passenger, the request counts as opened, so
          // that it doesn't open again once they close it.
          const { selectedPassengerId: selected } = state;
          const isFree = !selected || selected === waiting?.requestId;
          return waiting && isFree && mayRead(state) ? waiting.notice.id : null;
        },
        (noticeId) => {
          const passenger = noticeId && waitingNotice(get());
          if (passenger) putAway(passenger.notice.id, passenger.requestId);
        },
      ),
    ];
    return () => stops.forEach((stop) => stop());
  }

  return {
    followNews,
    closePassenger: () => set({ selectedPassengerId: null }),
    /** Closes a request to get off that the driver has seen. It doesn't open again. */
    driveOn: () => putAway(selectedPassenger(get())?.stopRequest?.id, null),
    /**
     * Closes a request to get off that the driver has answered, unless another passenger has been
     * opened in the meantime.
     */
    closeAnswered(requestId: string, noticeId: string) {
      if (get().selectedPassengerId === requestId) putAway(noticeId, null);
    },
    dismissPaymentAlert: () => set({ paymentAlerts: get().paymentAlerts.slice(1) }),
  };
}

const isSelectionGone = (state: News) =>
  state.selectedPassengerId !== null && !selectedPassenger(state);
