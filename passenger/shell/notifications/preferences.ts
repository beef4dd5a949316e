import { useQuery } from '@tanstack/react-query';

import { read } from '@/core/api/read';
import { passengerKeys } from '@/core/data/keys';

export interface PassengerPreferences {
  nearby: boolean;
  alerts: boolean;
  quiet: boolean;
}

export type PreferencesAnswer = { preferences?: Partial<PassengerPreferences> } | null | undefined;

const DEFAULTS: PassengerPreferences = { nearby: true, alerts: true, quiet: false };

export const withDefaults = (answer: PreferencesAnswer): PassengerPreferences => ({
  ...DEFAULTS,
  ...answer?.preferences,
});

/** The passenger's wishes about notifications; the defaults until they are known. */
export function usePassengerPreferences(userId: string | undefined) {
  const query = useQuery({
    queryKey: passengerKeys.preferences,
    queryFn: () => read<PreferencesAnswer>('/client/preferences'),
    enabled: Boolean(userId),
    staleTime: 60_000,
  });
  return { ...query, preferences: withDefaults(query.data) };
}
