import { useQueryClient } from '@tanstack/react-query';
import { useMemo } from 'react';

import { read } from '@/core/api/read';
import { passengerKeys } from '@/core/data/keys';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { type Coordinates, pointQuery } from '@/domain/coordinates';
import type { DemoSession } from '@/domain/rides';
import type { DemoAccessAnswer, DemoAnswers } from '@/passenger/maps/answers';

import { demoDirectionOf, type RouteChoices } from '../state/shownRoute';
import { useLocalDemoFleet } from './useLocalDemoFleet';

interface Surroundings {
  userId: string;
  position: Coordinates;
  /** The place about which the service is asked. It changes less often than `position`. */
  queryPoint: Coordinates;
  isLocated: boolean;
  /** Whether the home is in front, and no ride keeps it from showing vehicles. */
  isOpen: boolean;
  choices: RouteChoices;
}

/** What the home needs from a trial run: its vehicles, and the walk to its trayecto. */
export function useDemo(session: DemoSession | null, around: Surroundings) {
  const { userId, position, queryPoint, isLocated, isOpen, choices } = around;
  const cache = useQueryClient();
  const runId = session?.runId ?? '';
  const direction = session ? demoDirectionOf(session, choices)?.direction : undefined;
  const { latitude: lat, longitude: lng } = queryPoint;

  const access = useScreenQuery({
    queryKey: ['kelto', 'demo-access', userId, runId, direction, lat.toFixed(4), lng.toFixed(4)],
    queryFn: () =>
      read<DemoAccessAnswer | null>(
        `/client/kelto/demo-access?runId=${encodeURIComponent(runId)}&direction=${direction}&${pointQuery(queryPoint)}`,
      ),
    enabled: direction !== undefined && isLocated,
    staleTime: 12_000,
    refetchInterval: 20_000,
    retry: false,
  });

  const isSimulatedHere = session !== null && session.scope !== 'PUBLIC' && !session.fleet;
  const localFleet = useLocalDemoFleet(isSimulatedHere && isOpen, {
    key: `${userId}:${runId}`,
    session,
    origin: position,
  });

  const demo = useMemo<DemoAnswers | undefined>(
    () => (session ? { session, localFleet, access: access.data } : undefined),
    [session, localFleet, access.data],
  );
  return {
    demo,
    refreshDemo() {
      void cache.invalidateQueries({ queryKey: [...passengerKeys.demoSession, userId] });
      if (direction && isLocated) void access.refetch({ cancelRefetch: false });
    },
  };
}
