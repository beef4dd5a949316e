import { useQuery } from '@tanstack/react-query';
import { useEffect, useState } from 'react';

import { read } from '@/core/api/read';
import { serviceNow } from '@/core/api/serviceTime';
import { passengerKeys } from '@/core/data/keys';
import type { DemoSession } from '@/domain/rides';

export interface DemoSessionAnswer {
  userId?: string;
  session?: DemoSession | null;
}

const POLL_MS = 5000;
/** Without an answer for this long, it isn't known whether the run goes on. */
const OLDEST_MS = 15_000;

interface Moment {
  /** By this device's clock, like the time of the last answer. */
  here: number;
  /** By the service's clock, like the end of a run. */
  there: number;
}
const present = (): Moment => ({ here: Date.now(), there: serviceNow() });

/**
 * The trial run that the service has opened for this account. Null unless it is certain that the
 * run hasn't ended.
 */
export function useDemoSession(userId?: string): DemoSession | null {
  // Keep asking while another screen covers this one. Otherwise, the run's choices here would be
  // lost on the way back.
  const { data, dataUpdatedAt, isSuccess } = useQuery({
    queryKey: [...passengerKeys.demoSession, userId],
    queryFn: () =>
      read<DemoSessionAnswer | null>('/client/kelto/demo-session?publicDemo=1', { retry: false }),
    enabled: Boolean(userId),
    staleTime: 0,
    refetchInterval: POLL_MS,
    retry: false,
  });
  const [now, setNow] = useState(present);
  const session = isSuccess
    ? runningSession(data, { userId, answeredAt: dataUpdatedAt, now })
    : null;

  const endsAt = session?.expiresAt;
  useEffect(() => {
    if (endsAt === undefined) return undefined;
    const { here, there } = present();
    const rest = Math.min(endsAt - there, dataUpdatedAt + OLDEST_MS - here);
    const timer = setTimeout(() => setNow(present()), Math.max(0, rest));
    return () => clearTimeout(timer);
  }, [endsAt, dataUpdatedAt]);

  return session;
}

interface Reading {
  userId?: string;
  answeredAt: number;
  now: Moment;
}

export function runningSession(
  answer: DemoSessionAnswer | null | undefined,
  { userId, answeredAt, now }: Reading,
): DemoSession | null {
  const session = answer?.session;
  if (!userId || answer?.userId !== userId || !session) return null;
  const routeId: unknown = session.route?.id;
  const isUsable = typeof routeId === 'string' && routeId !== '';
  const isOn = session.expiresAt > now.there && now.here - answeredAt < OLDEST_MS;
  return isUsable && isOn ? session : null;
}
