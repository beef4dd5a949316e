import { useFocusEffect } from 'expo-router';
import { useCallback, useState } from 'react';

import { api } from '@/core/api/client';
import { driverQueries } from '@/core/data/queryClient';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import type { DriverReservation } from '@/domain/reservations';
import { instantOf } from '@/domain/venezuelaTime';

interface Options {
  enabled: boolean;
  accountId: string;
  everyMs: number;
  /** Milliseconds that an answer may take. */
  timeout?: number;
}

/**
 * The driver's agenda, read anew each time the screen comes up: a reservation that somebody cancelled
 * meanwhile never shows again.
 */
export function useDriverReservations({ enabled, accountId, everyMs, timeout }: Options) {
  const [visit, setVisit] = useState(0);
  useFocusEffect(useCallback(() => setVisit((last) => last + 1), []));
  return useScreenQuery(
    {
      queryKey: ['driver-reservations', accountId, everyMs, visit],
      queryFn: () => readReservations(timeout),
      enabled: enabled && accountId !== '' && visit > 0,
      refetchInterval: everyMs,
      refetchOnWindowFocus: 'always',
      gcTime: 0,
      retry: false,
    },
    driverQueries,
  );
}

async function readReservations(timeout?: number): Promise<DriverReservation[]> {
  const { items } = await api<{ items: DriverReservation[] }>('/driver/scheduled-rides', {
    timeout,
  });
  if (!Array.isArray(items)) throw new Error('The agenda has no list.');
  return items.filter(
    (ride) => typeof ride?.id === 'string' && !Number.isNaN(instantOf(ride.scheduledAt)),
  );
}
