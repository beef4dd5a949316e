import { useRef, useState } from 'react';

/** One request at a time: the keyboard's own key may ask again while the button is off. */
export function useSingleAction() {
  const [busy, setBusy] = useState(false);
  const isRunning = useRef(false);

  async function run(action: () => Promise<void>) {
    if (isRunning.current) return;
    isRunning.current = true;
    setBusy(true);
    try {
      await action();
    } finally {
      isRunning.current = false;
      setBusy(false);
    }
  }
  return { busy, run };
}
