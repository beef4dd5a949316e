import { useQueryClient } from '@tanstack/react-query';

import { read } from '@/core/api/read';
import { passengerKeys } from '@/core/data/keys';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { clearNoticesNow } from '@/core/push/shownNotices';
import { useAccessWallet } from '@/passenger/wallet/useAccessWallet';

import { balanceIn, type Desk, deskOf, freeRidesIn } from './records';

const EVERY_MS = 30_000;
const NOTHING: Desk = {
  rides: [],
  listError: '',
  favorites: [],
  rules: null,
  lastRules: null,
  notice: '',
};

/**
 * Every action may change the reservations and the balance, so load both again after it. It may also
 * be what a notification has asked for.
 */
export function useDeskRefresh() {
  const cache = useQueryClient();
  return () => {
    clearNoticesNow();
    return Promise.all(
      [passengerKeys.scheduledRides, passengerKeys.accessWallet].map((queryKey) =>
        cache.invalidateQueries({ queryKey }),
      ),
    );
  };
}

/** The reservations, rules, favourite drivers and balance. Polling pauses during an action. */
export function useDesk(userId: string, city: string, isResting: boolean) {
  const cache = useQueryClient();
  const queryKey = [...passengerKeys.scheduledRides, userId, city];
  const pace = {
    refetchInterval: isResting ? (false as const) : EVERY_MS,
    networkMode: 'always' as const,
    staleTime: 0,
  };
  const { data } = useScreenQuery({
    ...pace,
    queryKey,
    // Never fails as a whole: each part reports what is missing.
    queryFn: async () => {
      const answers = await Promise.allSettled([
        read<unknown>('/client/scheduled-rides'),
        read<unknown>('/client/favorite-drivers'),
        read<unknown>(`/client/scheduled-config?city=${encodeURIComponent(city)}`),
      ]);
      return deskOf(answers, cache.getQueryData<Desk>(queryKey));
    },
    gcTime: 0,
  });
  const wallet = useAccessWallet({ ...pace, retry: false });

  return {
    ...(data ?? NOTHING),
    isFirst: data === undefined,
    /** In whole cents. Null unless the last try has loaded it. */
    balance: wallet.isError ? null : knownBalance(wallet.data),
    freeRides: freeRidesIn(wallet.data),
    readPurse: async () => {
      const { error, data: summary } = await wallet.refetch();
      if (error) throw error;
      return { balance: balanceIn(summary), freeRides: freeRidesIn(summary) };
    },
  };
}

function knownBalance(summary: Parameters<typeof balanceIn>[0]): number | null {
  try {
    return balanceIn(summary);
  } catch {
    return null;
  }
}
