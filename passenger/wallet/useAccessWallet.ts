import type { UseQueryOptions } from '@tanstack/react-query';

import { read } from '@/core/api/read';
import { passengerKeys } from '@/core/data/keys';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import type { AccessWalletSummary } from '@/domain/money';

type Summary = AccessWalletSummary | null;

export const readAccessWallet = () => read<Summary>('/client/access-wallet');

/**
 * The passenger's balance and related data. All screens share it. Each sets how fresh it must be.
 */
export const useAccessWallet = (
  settings: Pick<
    UseQueryOptions<Summary>,
    'staleTime' | 'retry' | 'enabled' | 'networkMode' | 'refetchInterval'
  > = {},
) =>
  useScreenQuery({
    ...settings,
    queryKey: passengerKeys.accessWallet,
    queryFn: readAccessWallet,
  });
