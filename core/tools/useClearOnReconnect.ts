import { useEffect, useEffectEvent } from 'react';

import { clearOnReconnect } from '@/core/api/connection';

/** A message about a failed line goes by itself once the line is back. */
export function useClearOnReconnect(message: string, clear: () => void): void {
  const clearNow = useEffectEvent(clear);
  useEffect(() => clearOnReconnect(message, () => clearNow()), [message]);
}
