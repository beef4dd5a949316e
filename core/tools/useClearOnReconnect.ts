import { useEffect, useEffectEvent } from 'react';

import { clearOnReconnect } from '@/core/api/connection';

/** Removes a message about a lost connection once the connection is back. */
export function useClearOnReconnect(message: string, clear: () => void): void {
  const clearNow = useEffectEvent(clear);
  useEffect(() => clearOnReconnect(message, () => clearNow()), [message]);
}
