import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';

import { read } from '@/core/api/read';
import { settled } from '@/core/api/settled';
import { tell } from '@/core/api/tell';
import { askNow } from '@/core/data/askNow';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { useAction } from '@/core/tools/useAction';

import { ridePath } from '../ridePath';

interface RouteReview {
  id: string;
  detectedAt: number;
}

interface Taken {
  received?: boolean;
}

export type RouteAnswer = 'REQUESTED_DETOUR' | 'NO_REQUEST' | 'EXTRA_PAYMENT_REQUESTED' | 'UNSURE';

const EVERY_MS = 15_000;

/**
 * The open question about a vehicle that has left its trayecto, and the passenger's answer to it.
 */
export function useDetourReview(rideId: string) {
  const [answeredId, setAnsweredId] = useState('');
  const [chosen, setChosen] = useState<RouteAnswer>();
  const { busy, error, run } = useAction();
  const path = ridePath(rideId, 'route-review');
  const cache = useQueryClient();
  const queryKey = ['route-review', rideId];
  const readReview = () => read<{ review?: RouteReview | null } | null>(path, { retry: false });
  const { data } = useScreenQuery({
    queryKey,
    queryFn: readReview,
    enabled: !busy,
    retry: false,
    staleTime: 0,
    refetchInterval: EVERY_MS,
  });
  const open = data?.review;
  // Don't ask an answered question again, even if it was loaded before the answer, or the service
  // still has it.
  const review = open?.id && Number.isFinite(open.detectedAt) && open.id !== answeredId && open;

  const respond = (answer: RouteAnswer) =>
    run(async () => {
      if (!review) return;
      const incidentId = review.id;
      setChosen(answer);
      const sent = tell<Taken | null>(path, { incidentId, answer }, { once: true });
      const taken = await settled(sent, async () => {
        const now = await askNow(cache, queryKey, readReview);
        // An answered question is no longer open.
        return now?.review?.id === incidentId ? undefined : { received: true };
      });
      if (taken?.received !== true) throw new Error('No pudimos verificar tu respuesta.');
      setAnsweredId(incidentId);
    }, 'No se pudo enviar. Intenta nuevamente.');

  return {
    isAsked: Boolean(review),
    hasAnswered: answeredId !== '',
    busy,
    /** The answer that is being sent. */
    sending: busy ? chosen : undefined,
    error,
    respond,
  };
}
