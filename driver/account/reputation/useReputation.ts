import { useState } from 'react';

import { read } from '@/core/api/read';
import { settled } from '@/core/api/settled';
import { tell } from '@/core/api/tell';
import { driverKeys } from '@/core/data/keys';
import { driverQueries } from '@/core/data/queryClient';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { objectRows } from '@/core/tools/rows';
import { messageOf, useAction } from '@/core/tools/useAction';
import { within } from '@/core/tools/within';
import { showKeltoAlert } from '@/core/ui/dialogs';

import type { KnownReputation } from './standing';

export interface PendingPassengerRating {
  id: string;
  passengerName: string;
  destinationLabel?: string;
}

const readPending = async () =>
  objectRows<PendingPassengerRating>(await read('/driver/ratings/pending'));

/** The longest that the confirmation of a rating waits for the page to be read again. */
const LOOK_MS = 4000;

export function useReputation() {
  // Show a failure at once: the card and the notice offer another try.
  const shared = { networkMode: 'always', refetchOnMount: 'always', retry: false } as const;
  const reputation = useScreenQuery(
    {
      ...shared,
      queryKey: driverKeys.reputation,
      queryFn: async () => (await read<KnownReputation | null>('/driver/reputation')) ?? null,
    },
    driverQueries,
  );
  const pending = useScreenQuery(
    { ...shared, queryKey: [...driverKeys.reputation, 'pending'], queryFn: readPending },
    driverQueries,
  );
  const refresh = () => Promise.all([reputation.refetch(), pending.refetch()]);
  const { data, error, isFetching, errorUpdateCount } = reputation;
  return {
    reputation: data ?? null,
    isLoading: data === undefined && errorUpdateCount === 0,
    isRefreshing: isFetching || pending.isFetching,
    error: error && !isFetching ? messageOf(error, 'No pudimos consultar tu reputación.') : '',
    pending: pending.data ?? [],
    hasPendingFailed: pending.isError,
    refresh: () => void refresh(),
    rating: useRating(pending.data ?? [], refresh),
  };
}

const BEST = 5;

/** The rating of one passenger. The form disappears while the passenger isn't in `pending`. */
function useRating(pending: readonly PendingPassengerRating[], refresh: () => Promise<unknown>) {
  const [selectedId, setSelectedId] = useState<string | null>(null);
  const [stars, setStars] = useState(BEST);
  const [comment, setComment] = useState('');
  const { busy, run } = useAction();
  const passenger = pending.find(({ id }) => id === selectedId);

  function select(id: string | null) {
    setSelectedId(id);
    setStars(BEST);
    setComment('');
  }

  async function send({ id }: PendingPassengerRating) {
    const path = `/driver/ride-requests/${encodeURIComponent(id)}/rate-passenger`;
    try {
      await settled<unknown>(tell(path, { rating: stars, comment }), async () =>
        (await readPending()).some((other) => other.id === id) ? undefined : true,
      );
    } catch (failure) {
      await showKeltoAlert({
        title: 'No se pudo enviar',
        message: messageOf(failure, 'Intenta otra vez.'),
        tone: 'danger',
      });
      return;
    }
    // Another passenger may have been chosen meanwhile.
    setSelectedId((now) => (now === id ? null : now));
    await within(LOOK_MS, refresh()).catch(() => undefined);
    await showKeltoAlert({
      title: 'Calificación enviada',
      message: 'Gracias por ayudar a nuestra comunidad Kelto.',
      tone: 'success',
      icon: 'star',
    });
  }

  return {
    passenger,
    stars,
    setStars,
    comment,
    setComment,
    select,
    busy,
    submitRating: () => passenger && run(() => send(passenger)),
  };
}

export type PassengerRating = ReturnType<typeof useRating>;
