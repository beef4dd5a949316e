import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';

import { settled } from '@/core/api/settled';
import { tell } from '@/core/api/tell';
import { useAuth } from '@/core/session/AuthProvider';
import { messageOf } from '@/core/tools/useAction';
import { useClearOnReconnect } from '@/core/tools/useClearOnReconnect';
import { links } from '@/device/links';
import type { LegalConsent } from '@/domain/legal';
import { passengerTerms, readLegalStatus } from '@/passenger/kit/passengerTerms';

const isAccepted = async () => {
  const terms = passengerTerms(await readLegalStatus());
  return terms ? terms.accepted === true : null;
};

export function useLegalPage() {
  const { user } = useAuth();
  const cache = useQueryClient();
  const queryKey = ['passenger-terms', user?.id];
  /** Null when the service knows nothing about these terms. */
  const accepted = useQuery({
    queryKey,
    queryFn: isAccepted,
    enabled: !!user?.id,
    staleTime: 0,
  });
  const [isReading, setIsReading] = useState(false);
  /** The message after the last action on this page; null before the first one. */
  const [outcome, setOutcome] = useState<string | null>(null);
  useClearOnReconnect(outcome ?? '', () => setOutcome(''));
  const unchecked = accepted.isError
    ? 'No pudimos comprobar si aceptaste los términos. Inténtalo más tarde.'
    : '';

  return {
    /** True only if the service has said so. */
    isMissing: accepted.data === false,
    message: outcome ?? unchecked,
    isReading,
    showTerms: () => setIsReading(true),
    hideTerms: () => setIsReading(false),

    async accept(consent: LegalConsent): Promise<void> {
      try {
        await settled<unknown>(
          tell('/legal/accept', consent, { once: true }),
          async () => (await isAccepted()) || undefined,
        );
        cache.setQueryData(queryKey, true);
        setIsReading(false);
        setOutcome('');
      } catch (failure) {
        setOutcome(messageOf(failure, 'No se pudo registrar la aceptación.'));
        throw failure;
      }
    },

    async openDocument(url: string): Promise<void> {
      const opened = await links.open(url).then(
        () => true,
        () => false,
      );
      setOutcome(opened ? '' : 'No pudimos abrir el documento. Intenta nuevamente.');
    },
  };
}
