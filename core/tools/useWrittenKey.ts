import { useState } from 'react';

const newKey = () => `${Date.now()}-${Math.random().toString(36).slice(2, 12)}`;

/**
 * Names what somebody writes, so that the service knows it when it is sent again. The same until something
 * else is written: two messages of the same words are two.
 */
export function useWrittenKey(written: unknown): string {
  const [last, setLast] = useState(() => ({ written, key: newKey() }));
  if (last.written !== written) setLast({ written, key: newKey() });
  return last.key;
}
