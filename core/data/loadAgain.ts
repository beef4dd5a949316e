import type { QueryClient, QueryKey } from '@tanstack/react-query';

import { within } from '@/core/tools/within';

const LONGEST_MS = 4000;

/**
 * Loads the answers again that an action has changed. Keep its button disabled until then, since a
 * tap would repeat the action. Never rejects, and gives up waiting after a few seconds.
 */
export const loadAgain = (cache: QueryClient, ...keys: QueryKey[]) =>
  within(
    LONGEST_MS,
    Promise.all(keys.map((queryKey) => cache.invalidateQueries({ queryKey }))),
  ).catch(() => undefined);
