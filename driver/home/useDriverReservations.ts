import { useFocusEffect } from 'expo-router';
import { useCallback, useState } from 'react';

import { api } from '@/core/api/client';
import { driverQueries } from '@/core/data/queryClient';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import type { DriverReservation } from '@/domain/reservations';
import { instantOf } from '@/domain/venezuelaTime';

const ANSWER_MS = 10_000;

interface Options {
  enabled: boolean;
  accountId: string;
  everyMs: number;
}

/**
 * The driver's agenda, read anew each time the screen comes up: a reservation that somebody cancelled
 * meanwhile never shows again.
 */
export function useDriverReservations({ enabled, accountId, everyMs }: Options) {
  const [visit, setVisit] = useState(0);
  useFocusEffect(useCallback(() => setVisit((last) => last + 1), []));
  return useScreenQuery(
    {
      queryKey: ['driver-reservations', accountId, everyMs, visit],
      queryFn: readReservations,
      enabled: enabled && accountId !== '' && visit > 0,
      refetchInterval: everyMs,
      refetchOnWindowFocus: 'always',
      gcTime: 0,
      retry: false,
    },
    driverQueries,
  );
}

async function readReservations(): Promise<DriverReservation[]> {
  const { items } = await api<{ items: DriverReservation[] }>('/driver/scheduled-rides', {
    timeout: ANSWER_MS,
  });
  if (!Array.isArray(items)) throw new Error('The agenda has no list.');
  return items.filter(
    (ride) => typeof ride?.id === 'string' && !Number.isNaN(instantOf(ride.scheduledAt)),
  );
}
