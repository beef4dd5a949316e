import { useEffect, useEffectEvent } from 'react';

import { clearWithLine } from '@/core/api/line';

/** A message about a failed line goes by itself once the line is back. */
export function useClearWithLine(message: string, clear: () => void): void {
  const clearNow = useEffectEvent(clear);
  useEffect(() => clearWithLine(message, () => clearNow()), [message]);
}
