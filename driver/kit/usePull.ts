import { useState } from 'react';

/**
 * The props of a `RefreshControl` for data that is also polled. The spinner shows only if the user
 * has pulled.
 */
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
