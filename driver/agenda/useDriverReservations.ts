import { useFocusEffect } from 'expo-router';
import { useCallback, useState } from 'react';

import { read } from '@/core/api/read';
import { driverQueries } from '@/core/data/queryClient';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { identifiedRows } from '@/core/tools/rows';
import { messageOf } from '@/core/tools/useAction';
import type { DriverReservation } from '@/domain/reservations';
import { instantOf } from '@/domain/venezuelaTime';

/** A unit that may take reservations. */
export interface AgendaUnit {
  id: string;
  plate: string;
  code: string;
  capacity: number;
}

/** The last known agenda, and why there is nothing newer. */
export interface Agenda {
  items: DriverReservation[];
  units: AgendaUnit[];
  problem: string;
  /** When the service last answered, by `performance.now()`. 0 if it never has. */
  readAt: number;
}

const KEY = ['driver-reservations'];
const UNREADABLE = 'No pudimos cargar tu agenda. Intenta nuevamente.';

export const refreshAgenda = () => driverQueries.invalidateQueries({ queryKey: KEY });

async function readAgenda() {
  const answer = await read<{ items: unknown; units: unknown } | null>('/driver/scheduled-rides');
  if (!Array.isArray(answer?.items)) throw new Error(UNREADABLE);
  return { items: identifiedRows<DriverReservation>(answer.items), units: answer.units };
}

interface Patience {
  enabled: boolean;
  /** False while the agenda isn't polled. */
  everyMs: number | false;
}

/** Reads the agenda for its own screen, which keeps the last known rides next to an error. */
export function useAgenda(accountId: string, settings: Patience) {
  const queryKey = [...KEY, accountId, 'agenda'];
  return useScreenQuery(
    {
      queryKey,
      queryFn: async (): Promise<Agenda> => {
        try {
          const { items, units } = await readAgenda();
          if (!Array.isArray(units)) throw new Error(UNREADABLE);
          return {
            items,
            units: identifiedRows<AgendaUnit>(units),
            problem: '',
            readAt: performance.now(),
          };
        } catch (failure) {
          const last = driverQueries.getQueryData<Agenda>(queryKey);
          const known = last ?? { items: [], units: [], readAt: 0 };
          return { ...known, problem: messageOf(failure, UNREADABLE) };
        }
      },
      enabled: settings.enabled && accountId !== '',
      refetchInterval: settings.everyMs,
      networkMode: 'always',
      staleTime: 0,
      gcTime: 0,
    },
    driverQueries,
  );
}

interface Options {
  enabled: boolean;
  accountId: string;
  everyMs: number;
}

/**
 * The reservations for the driver's home. They are read from scratch each time the home comes to
 * the front, so that one that was cancelled in the meantime never shows again.
 */
export function useDriverReservations({ enabled, accountId, everyMs }: Options) {
  const [visit, setVisit] = useState(0);
  useFocusEffect(useCallback(() => setVisit((last) => last + 1), []));
  return useScreenQuery(
    {
      queryKey: [...KEY, accountId, everyMs, visit],
      queryFn: async () =>
        (await readAgenda()).items.filter((ride) => !Number.isNaN(instantOf(ride.scheduledAt))),
      enabled: enabled && accountId !== '' && visit > 0,
      refetchInterval: everyMs,
      refetchOnWindowFocus: 'always',
      gcTime: 0,
      retry: false,
    },
    driverQueries,
  );
}
