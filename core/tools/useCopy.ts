import { useEffect, useState } from 'react';

import { clipboard } from '@/device/clipboard';

interface Copied {
  of: string;
  key: string;
  worked: boolean;
}

/**
 * Copies texts to the clipboard, and reports for `shownMs` which one was copied or couldn't be.
 * `of` identifies what the screen shows: once it changes, nothing counts as copied.
 */
export function useCopy(of: string, shownMs: number) {
  const [last, setLast] = useState<Copied | null>(null);
  useEffect(() => {
    if (!last) return undefined;
    const timer = setTimeout(() => setLast(null), shownMs);
    return () => clearTimeout(timer);
  }, [last, shownMs]);

  async function copy(key: string, text: string) {
    const worked = await clipboard.copy(text).then(
      () => true,
      () => false,
    );
    setLast({ of, key, worked });
  }
  return { copied: last?.of === of ? last : null, copy };
}
