import { follow } from '@/core/tools/follow';
import { haptics } from '@/device/haptics';
import { codeOf } from '@/domain/tripPayment';
import { electronic, newElectronicPayments } from '@/driver/dispatch/passengers';
import { keltoPaymentAmount, keltoPaymentLabel } from '@/driver/dispatch/paymentTexts';
import { selectedPassenger, stopNoticePassengers, waitingNotice } from '@/driver/journey/figures';

import { isCovered } from './figures';
import { canAct } from './gate';
import { type OperationState } from './state';
import type { Work } from './work';

/** News of passengers that wait until the driver stands still and nothing else covers the screen. */
export function createNotices({ store, get, set }: Work) {
  const felt = new Set<string>();
  const knownStatuses = new Map<string, string>();
  const alerted = new Set<string>();

  const selectPassenger = (selectedPassengerId: string | null | undefined) =>
    set({ capacityIsOpen: false, ...(selectedPassengerId && { selectedPassengerId }) });

  const putAway = (noticeId: string | undefined) =>
    noticeId && set({ openedNotices: [...get().openedNotices, noticeId] });

  function feelNotices() {
    for (const { notice } of stopNoticePassengers(get())) {
      if (notice.status !== 'REQUESTED' || felt.has(notice.id)) continue;
      felt.add(notice.id);
      haptics.warning();
    }
  }

  function announcePayments({ journey, nowMs }: OperationState) {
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
    haptics.success();
  }

  function followNews(): () => void {
    const stops = [
      follow(
        store,
        ({ journey }) => journey,
        () => {
          feelNotices();
          announcePayments(get());
        },
      ),
      follow(store, isSelectionGone, (isGone) => {
        if (isGone) set({ selectedPassengerId: null });
      }),
      follow(
        store,
        (state) =>
          canAct(state) && !isCovered(state) && !state.selectedPassengerId
            ? (waitingNotice(state)?.notice.id ?? null)
            : null,
        (noticeId) => {
          const passenger = noticeId && waitingNotice(get());
          if (!passenger) return;
          putAway(passenger.notice.id);
          selectPassenger(passenger.requestId);
        },
      ),
    ];
    return () => stops.forEach((stop) => stop());
  }

  return {
    followNews,
    selectPassenger,
    closePassenger: () => set({ selectedPassengerId: null }),
    /** The driver has seen the notice and drives on: it doesn't come up again. */
    driveOn() {
      putAway(selectedPassenger(get())?.stopRequest?.id);
      set({ selectedPassengerId: null });
    },
    dismissPaymentAlert: () => set({ paymentAlerts: get().paymentAlerts.slice(1) }),
  };
}

const isSelectionGone = (state: OperationState) =>
  state.selectedPassengerId !== null && !selectedPassenger(state);

/** The payment that the driver may read now. */
export const alertToRead = (state: OperationState) =>
  canAct(state) &&
  !isCovered(state) &&
  !state.selectedPassengerId &&
  !state.capacityIsOpen &&
  !waitingNotice(state)
    ? (state.paymentAlerts[0] ?? null)
    : null;
