import {
  type DefaultError,
  type QueryClient,
  type QueryKey,
  useQuery,
  type UseQueryOptions,
  type UseQueryResult,
} from '@tanstack/react-query';
import { useIsFocused } from 'expo-router';

/**
 * `useQuery` for a screen. It pauses while another screen covers this one, and runs again on the
 * way back if the answer is out of date. The last answer stays. (The client itself pauses all
 * polling while the app is in the background.)
 */
export function useScreenQuery<
  Answer,
  Failure = DefaultError,
  Data = Answer,
  Key extends QueryKey = QueryKey,
>(options: UseQueryOptions<Answer, Failure, Data, Key>, client?: QueryClient) {
  const isOnTop = useIsFocused();
  return useQuery({ ...options, enabled: isOnTop ? options.enabled : false }, client);
}

/** Whether the first answer is being loaded. Without a connection there is nothing to wait for. */
export const isWaiting = ({
  isPending,
  fetchStatus,
}: Pick<UseQueryResult<unknown>, 'isPending' | 'fetchStatus'>) =>
  isPending && fetchStatus !== 'paused';
