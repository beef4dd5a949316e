import type { UseQueryResult } from '@tanstack/react-query';
import { useState } from 'react';

/**
 * Why a polled question has no newer answer, until one comes: by itself a question forgets its failure with
 * each new try, and a message would come and go.
 */
export function useFailure({
  error,
  errorUpdatedAt,
  dataUpdatedAt,
}: Pick<UseQueryResult, 'error' | 'errorUpdatedAt' | 'dataUpdatedAt'>): Error | null {
  const [last, setLast] = useState<Error | null>(null);
  if (error && error !== last) setLast(error);
  return errorUpdatedAt > dataUpdatedAt ? (error ?? last) : null;
}

/** So long a message stands at least, or nobody could read it. */
const READING_MS = 5000;

/** A later look shows how things stand, and that the line is there again: why a deed failed is old. */
export const isOutdated = (
  failedAt: number,
  { dataUpdatedAt }: Pick<UseQueryResult, 'dataUpdatedAt'>,
) => dataUpdatedAt > failedAt + READING_MS;
