import { useMemo, useState } from 'react';

import { passengerKeys } from '@/core/data/keys';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { useAuth } from '@/core/session/AuthProvider';
import type { ActivityEntry } from '@/domain/money';

import { type ActivityFilter, filterActivity, groupActivity, isPendingTrip } from './entries';
import { loadActivity, type Period } from './loadActivity';

const POLL_MS = 15_000;
const STEP = 20;
const LONGEST: Period = 365;
const NOTHING: ActivityEntry[] = [];
const FOLDED = { expanded: null, visible: STEP };

interface Shown {
  view: 'ACTIVITY' | 'MOVEMENTS';
  days: Period;
  filter: ActivityFilter;
  /** The entry whose details are open, in either view. */
  expanded: string | null;
  visible: number;
}

export const entryKey = ({ kind, id }: ActivityEntry) => `${kind}-${id}`;

/** The passenger's spending and history in a period, and what the screen shows of them. */
export function useActivity() {
  const userId = useAuth().user?.id;
  const [shown, setShown] = useState<Shown>({
    view: 'ACTIVITY',
    days: 30,
    filter: 'ALL',
    ...FOLDED,
  });
  const { days, filter, expanded } = shown;
  const change = (next: Partial<Shown>) => setShown({ ...shown, ...next });

  const query = useScreenQuery({
    queryKey: [...passengerKeys.personalActivity, userId, days],
    queryFn: () => loadActivity(days),
    enabled: userId !== undefined,
    retry: false,
    staleTime: 0,
    refetchInterval: POLL_MS,
  });

  const history = query.data?.history ?? NOTHING;
  const latestTrips = useMemo(
    () => history.filter(({ kind }) => kind === 'TRIP').slice(0, 3),
    [history],
  );
  const filtered = useMemo(() => filterActivity(history, filter), [history, filter]);
  const groups = useMemo(() => groupActivity(filtered), [filtered]);

  const ownPending = history.filter(isPendingTrip).length;
  /**
   * The service's count, even if it is 0. Without one, the open payments in the history are
   * counted.
   */
  const pendingCount = query.data?.summary.pendingPaymentCount ?? ownPending;

  function filterBy(next: ActivityFilter): Pick<Shown, 'filter' | 'days'> {
    // The service counts open payments of any age, so the shown period may be too short to list
    // them all.
    const isTooShort = next === 'PENDING' && ownPending < pendingCount;
    return { filter: next, days: isTooShort ? LONGEST : days };
  }

  return {
    ...shown,
    query,
    latestTrips,
    pendingCount,
    count: filtered.length,
    groups,
    setView: (view: Shown['view']) => change({ view }),
    setDays: (next: Period) => change({ days: next, ...FOLDED }),
    setFilter: (next: ActivityFilter) => change({ ...filterBy(next), ...FOLDED }),
    showMovements: (next: ActivityFilter) =>
      change({ view: 'MOVEMENTS', ...filterBy(next), ...FOLDED }),
    toggle: (key: string) => change({ expanded: expanded === key ? null : key }),
    showMore: () => change({ visible: shown.visible + STEP }),
  };
}

export type ActivityState = ReturnType<typeof useActivity>;
