import { useState } from 'react';

import { read } from '@/core/api/read';
import { tell } from '@/core/api/tell';
import { driverQueries } from '@/core/data/queryClient';
import { isOutdated, useFailure } from '@/core/data/useFailure';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { driverHomeAllowed } from '@/core/session/accountRules';
import { useAuth } from '@/core/session/AuthProvider';
import { messageOf, useAction } from '@/core/tools/useAction';
import type { WhatsAppLink } from '@/domain/messages';

const PATH = '/whatsapp/link';
const POLL_MS = 15_000;

/**
 * The account's link to Kelto's chat. Users create it outside the app, by sending a code to that
 * chat.
 */
export function useWhatsApp() {
  const { user } = useAuth();
  const isPassenger = user?.role === 'CLIENT';
  const [rideAlerts, setRideAlerts] = useState(isPassenger);
  const [driverAlerts, setDriverAlerts] = useState(false);
  const [code, setCode] = useState('');
  const [isConfirming, setIsConfirming] = useState(false);
  const { busy, error, failedAt, run } = useAction();
  const query = useScreenQuery(
    {
      queryKey: ['whatsapp-link', user?.id],
      queryFn: () => read<WhatsAppLink>(PATH),
      enabled: !!user,
      networkMode: 'always',
      staleTime: 0,
      gcTime: 0,
      retry: false,
      refetchInterval: POLL_MS,
    },
    driverQueries,
  );
  const { data: link, refetch } = query;
  const failure = useFailure(query);
  // Drop the code once the account is linked, so that it doesn't show again after unlinking.
  if (link?.linked && code) setCode('');

  return {
    isPassenger,
    isDriver: driverHomeAllowed(user),
    link,
    isWaiting: !link && !failure,
    busy,
    error: (!isOutdated(failedAt, query) && error) || messageOf(failure),
    rideAlerts,
    driverAlerts,
    toggleRideAlerts: () => setRideAlerts(!rideAlerts),
    toggleDriverAlerts: () => setDriverAlerts(!driverAlerts),
    code,
    isConfirming,
    askToUnlink: () => setIsConfirming(true),
    keepLink: () => setIsConfirming(false),
    look: () => void refetch(),
    requestCode: () =>
      run(async () => {
        const answer = await tell<{ code: string }>(`${PATH}/code`, { rideAlerts, driverAlerts });
        setCode(answer.code);
      }),
    unlink: () =>
      run(async () => {
        // If the response is lost, read the link again to see whether the account was unlinked.
        const failure = await tell(PATH, {}, { method: 'DELETE' }).then(
          () => null,
          (reason: Error) => reason,
        );
        const { data: now } = await refetch();
        if (failure && now?.linked !== false) throw failure;
        setCode('');
        setIsConfirming(false);
      }),
  };
}
