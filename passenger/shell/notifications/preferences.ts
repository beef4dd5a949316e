/*
 * Reads the passenger's preferences from the service and fills the gaps with defaults, so that
 * callers get a complete object even before the first answer.
 */
import { useQuery } from '@tanstack/react-query';

import { read } from '@/core/api/read';
import { passengerKeys } from '@/core/data/keys';
import { NEW_PREFERENCES, type PassengerPreferences } from '@/domain/passengers';

export type PreferencesAnswer = { preferences?: Partial<PassengerPreferences> } | null | undefined;

/**
 * Spreading null or undefined adds nothing, so an empty answer yields just the defaults. A value
 * in the answer replaces its default.
 */
export const withDefaults = (answer: PreferencesAnswer): PassengerPreferences => ({
  ...NEW_PREFERENCES,
  ...answer?.preferences,
});

/** The passenger's preferences, or the defaults until they are known. */
export function usePassengerPreferences(userId: string | undefined) {
  const query = useQuery({
    queryKey: passengerKeys.preferences,
    // Asked only with a user id; an answer counts as fresh for a minute.
    queryFn: () => read<PreferencesAnswer>('/client/preferences'),
    enabled: Boolean(userId),
    staleTime: 60_000,
  });
  // The defaults also stand in after a failed first request. Callers that must tell them from real
  // choices check `isSuccess`.
  return { ...query, preferences: withDefaults(query.data) };
}
