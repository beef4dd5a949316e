import { useQueryClient } from '@tanstack/react-query';
import { useIsFocused } from 'expo-router';
import { useEffect, useState } from 'react';

import { read } from '@/core/api/read';
import { serviceNow } from '@/core/api/serviceTime';
import { tell } from '@/core/api/tell';
import { askNow } from '@/core/data/askNow';
import { passengerKeys } from '@/core/data/keys';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { useAuth } from '@/core/session/AuthProvider';
import { useAction } from '@/core/tools/useAction';
import { useServiceClock } from '@/core/tools/useServiceClock';
import type { RidePaymentOrder, RideRequest } from '@/domain/rides';
import { ridePath } from '@/passenger/ride/ridePath';

import { hasLapsed, isPaidByTransfer, isSettled, orderStanding } from './pastRide';

const POLL_MS = 5000;

/** A past ride with its transfer order. The order is read again until it is settled. */
export function useRideHistory(requestId: string, opensPayment: boolean) {
  const cache = useQueryClient();
  const userId = useAuth().user?.id;
  const isFocused = useIsFocused();
  const path = ridePath(requestId);
  const isKnown = userId !== undefined && requestId !== '';

  const ride = useScreenQuery({
    queryKey: ['ride-history-detail', userId, requestId],
    queryFn: () => read<RideRequest>(path, { retry: false }),
    enabled: isKnown,
    retry: false,
    refetchOnMount: 'always',
  });
  const isTransfer = ride.data !== undefined && isPaidByTransfer(ride.data);
  const orderKey = ['ride-history-payment', userId, requestId];
  const readOrder = () => read<RidePaymentOrder>(`${path}/payment`, { retry: false });
  const order = useScreenQuery({
    queryKey: orderKey,
    queryFn: readOrder,
    enabled: isKnown && isTransfer,
    retry: false,
    refetchInterval: ({ state }) => !isSettled(state.data) && POLL_MS,
  });

  const now = useServiceClock(1000, isFocused);
  const standing = isTransfer && order.data ? orderStanding(order.data, ride.data, now) : undefined;

  const isPaid = ride.data?.paymentStatus === 'PAID' || standing === 'paid';
  useEffect(() => {
    if (isPaid) void cache.invalidateQueries({ queryKey: passengerKeys.personalActivity });
  }, [cache, isPaid]);

  // The ride whose payment sheet is open, and the one for which it has opened by itself.
  const [sheetFor, setSheetFor] = useState('');
  const [openedFor, setOpenedFor] = useState('');
  const isPayable = standing === 'payable' && !order.isError;
  if (opensPayment && isFocused && isPayable && openedFor !== requestId) {
    setOpenedFor(requestId);
    setSheetFor(requestId);
  }
  const isGone = standing === 'renewable' || standing === 'unavailable' || standing === 'unclear';
  if (sheetFor && isGone) setSheetFor('');

  const renewal = useAction();
  const [isConfirming, setIsConfirming] = useState(false);

  /**
   * Replaces the expired order with a new one, once the passenger has confirmed that they haven't
   * paid.
   */
  const renew = () =>
    renewal.run(async () => {
      if (standing !== 'renewable' || !isConfirming) return;
      setSheetFor('');
      await askNow(cache, orderKey, readOrder);
      try {
        const fresh = await tell<RidePaymentOrder>(
          `${path}/payment/renew`,
          { confirmedUnpaid: true },
          { once: true },
        );
        await cache.cancelQueries({ queryKey: orderKey });
        cache.setQueryData(orderKey, fresh);
        setIsConfirming(false);
        void cache.invalidateQueries({ queryKey: passengerKeys.personalActivity });
        if (ride.data && isOpen(fresh, ride.data)) {
          setOpenedFor(requestId);
          setSheetFor(requestId);
        }
      } catch (failure) {
        // The old order may have been paid just before, or the new one exists and only the answer
        // was lost.
        void order.refetch();
        throw failure;
      } finally {
        void ride.refetch();
      }
    }, 'No se pudo renovar la orden.');

  return {
    ride,
    order,
    isTransfer,
    standing,
    isSheetOpen:
      isFocused && sheetFor === requestId && (standing === 'payable' || standing === 'paid'),
    openSheet: () => setSheetFor(requestId),
    closeSheet: () => setSheetFor(''),
    renewal: { busy: renewal.busy, error: renewal.error, renew, isConfirming, setIsConfirming },
  };
}

const isOpen = (order: RidePaymentOrder, ride: RideRequest) =>
  !hasLapsed(order, serviceNow()) && orderStanding(order, ride, serviceNow()) === 'payable';

export type RideHistory = ReturnType<typeof useRideHistory>;
