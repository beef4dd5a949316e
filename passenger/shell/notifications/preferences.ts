import { useQuery } from '@tanstack/react-query';

import { read } from '@/core/api/read';
import { passengerKeys } from '@/core/data/keys';

export interface PassengerPreferences {
  nearby: boolean;
  alerts: boolean;
  quiet: boolean;
}

const DEFAULTS: PassengerPreferences = { nearby: true, alerts: true, quiet: false };

/** The passenger's wishes about notifications; the defaults until they are known. */
export function usePassengerPreferences(userId: string | undefined) {
  const query = useQuery({
    queryKey: passengerKeys.preferences,
    queryFn: () =>
      read<{ preferences?: Partial<PassengerPreferences> } | null>('/client/preferences'),
    enabled: Boolean(userId),
    staleTime: 60_000,
  });
  return { ...query, preferences: { ...DEFAULTS, ...query.data?.preferences } };
}
