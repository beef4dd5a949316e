import { useState } from 'react';

import { read } from '@/core/api/read';
import { passengerKeys } from '@/core/data/keys';
import { untilHealed } from '@/core/data/untilKnown';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { within } from '@/core/tools/within';
import type { WalletMovement } from '@/domain/money';

import type { WalletFilter } from './movements';
import { useAccessWallet } from './useAccessWallet';

export interface MovementPage {
  items?: WalletMovement[];
  pagination?: { total?: number; pages?: number };
}

const PAGE_SIZE = 15;
const LOOK_MS = 15_000;

export const movementKey = ({ kind, id }: WalletMovement) => `${kind}-${id}`;

/**
 * The balance and one page of its movements. Money never counts as fresh: both are loaded again
 * whenever the passenger opens the screen or another page.
 */
export function useWallet() {
  const [{ type, page }, setShown] = useState<{ type: WalletFilter; page: number }>({
    type: 'ALL',
    page: 1,
  });
  const [openRow, setOpenRow] = useState<string | null>(null);
  const [isRefreshing, setIsRefreshing] = useState(false);

  const summary = useAccessWallet({
    staleTime: 0,
    // Passengers check here whether a payment was made. With an old balance, they would pay again.
    refetchInterval: ({ state }) => state.data !== undefined && untilHealed(state),
  });
  const movements = useScreenQuery({
    queryKey: [...passengerKeys.transactions, 'wallet', type, page],
    queryFn: () =>
      read<MovementPage | null>(
        `/client/transactions?limit=${PAGE_SIZE}&page=${page}&type=${type}&sort=NEWEST`,
      ),
    staleTime: 0,
  });

  async function refresh() {
    setIsRefreshing(true);
    // Without a connection the requests wait for one, but the button must not.
    await within(LOOK_MS, Promise.all([summary.refetch(), movements.refetch()])).catch(
      () => undefined,
    );
    setIsRefreshing(false);
  }

  function show(next: { type: WalletFilter; page: number }) {
    setShown(next);
    setOpenRow(null);
    void summary.refetch();
  }

  return {
    summary,
    movements,
    type,
    page,
    pages: Math.max(1, Number(movements.data?.pagination?.pages) || 1),
    openRow,
    toggleRow: (key: string) => setOpenRow(openRow === key ? null : key),
    isRefreshing,
    refresh,
    selectFilter: (key: WalletFilter) => show({ type: key, page: 1 }),
    changePage: (next: number) => show({ type, page: Math.max(1, next) }),
  };
}
