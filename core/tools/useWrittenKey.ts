import { useState } from 'react';

const newKey = () => `${Date.now()}-${Math.random().toString(36).slice(2, 12)}`;

/**
 * A key by which the service recognises a text that is sent twice. It changes whenever the text is
 * edited, so two messages with the same words have different keys.
 */
export function useWrittenKey(written: unknown): string {
  const [last, setLast] = useState(() => ({ written, key: newKey() }));
  if (last.written !== written) setLast({ written, key: newKey() });
  return last.key;
}
