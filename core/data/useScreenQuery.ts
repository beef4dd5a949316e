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
 * `useQuery` for a screen: it rests while another screen covers this one, and asks again on the way
 * back when the answer has grown old. The last answer stays. (The client itself lets every question
 * rest while the app is away.)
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

/** The first answer is on its way. Without a connection there is none to wait for. */
export const isWaiting = ({
  isPending,
  fetchStatus,
}: Pick<UseQueryResult<unknown>, 'isPending' | 'fetchStatus'>) =>
  isPending && fetchStatus !== 'paused';
