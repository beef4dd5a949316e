import { useState } from 'react';

import { read } from '@/core/api/read';
import { settled } from '@/core/api/settled';
import { tell } from '@/core/api/tell';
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

/** The open question about a vehicle that left its way, and the passenger's answer to it. */
export function useDetourReview(rideId: string) {
  const [answeredId, setAnsweredId] = useState('');
  const { busy, error, run } = useAction();
  const path = ridePath(rideId, 'route-review');
  const { data, refetch } = useScreenQuery({
    queryKey: ['route-review', rideId],
    queryFn: () => read<{ review?: RouteReview | null } | null>(path, { retry: false }),
    enabled: !busy,
    retry: false,
    staleTime: 0,
    refetchInterval: EVERY_MS,
  });
  const open = data?.review;
  // One that was read before its answer, or that the service still holds, isn't asked again.
  const review = open?.id && Number.isFinite(open.detectedAt) && open.id !== answeredId && open;

  const respond = (answer: RouteAnswer) =>
    run(async () => {
      if (!review) return;
      const incidentId = review.id;
      const sent = tell<Taken | null>(path, { incidentId, answer }, { once: true });
      const taken = await settled(sent, async () => {
        const { isSuccess, data: now } = await refetch();
        // One that was answered is no longer open.
        return isSuccess && now?.review?.id !== incidentId ? { received: true } : undefined;
      });
      if (taken?.received !== true) throw new Error('No pudimos verificar tu respuesta.');
      setAnsweredId(incidentId);
    }, 'No se pudo enviar. Intenta nuevamente.');

  return { isAsked: Boolean(review), hasAnswered: answeredId !== '', busy, error, respond };
}
