import { useState } from 'react';

/** For a `RefreshControl` over answers that are also polled: only a hand that pulled sees the wheel. */
export function usePull(refreshing: boolean, onRefresh: () => void) {
  const [isPulled, setIsPulled] = useState(false);
  const [wasRefreshing, setWasRefreshing] = useState(refreshing);
  if (refreshing !== wasRefreshing) {
    setWasRefreshing(refreshing);
    if (!refreshing) setIsPulled(false);
  }
  return {
    refreshing: isPulled && refreshing,
    onRefresh() {
      setIsPulled(true);
      onRefresh();
    },
  };
}
