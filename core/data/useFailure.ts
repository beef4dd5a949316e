import type { UseQueryResult } from '@tanstack/react-query';
import { useState } from 'react';

/**
 * Why a polled query has no newer answer, until one comes. Before the first answer, the library
 * forgets a failure with each new try, so a message about it would come and go.
 */
export function useFailure({
  error,
  errorUpdatedAt,
  dataUpdatedAt,
}: Pick<UseQueryResult, 'error' | 'errorUpdatedAt' | 'dataUpdatedAt'>): Error | null {
  const [last, setLast] = useState<Error | null>(null);
  if (error && error !== last) setLast(error);
  const isUnanswered = dataUpdatedAt === 0 && errorUpdatedAt > 0;
  return error ?? (isUnanswered ? last : null);
}

/** How long a user needs to read a message. */
const READING_MS = 5000;

/**
 * Whether an action's error is out of date. A later answer shows how things stand, and that the
 * connection works.
 */
export const isOutdated = (
  failedAt: number,
  { dataUpdatedAt }: Pick<UseQueryResult, 'dataUpdatedAt'>,
) => dataUpdatedAt > failedAt + READING_MS;
