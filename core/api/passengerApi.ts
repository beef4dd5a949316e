import { api as coreApi, type ApiOptions } from './client';

/** The same client with the replay switch among the options, as passenger screens write it. */
export function api<T>(
  path: string,
  { retry = true, ...options }: ApiOptions & { retry?: boolean } = {},
): Promise<T> {
  return coreApi<T>(path, options, retry);
}
