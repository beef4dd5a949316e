import type { UseQueryResult } from '@tanstack/react-query';

import { ErrorState } from '@/passenger/kit/ErrorState';
import { OfflineBar } from '@/passenger/kit/OfflineBar';
import { Screen } from '@/passenger/kit/Screen';

/** Takes the place of a page whose answer couldn't be loaded. */
export const FailedPage = ({ error, refetch }: Pick<UseQueryResult, 'error' | 'refetch'>) => (
  <Screen>
    <OfflineBar />
    <ErrorState message={error?.message} onRetry={() => void refetch()} />
  </Screen>
);
