import { useEffect, useState } from 'react';

import { keyboard } from '@/device/keyboard';

/** Whether the on-screen keyboard has opened since the component appeared. */
export function useKeyboardIsOpen(): boolean {
  const [isOpen, setIsOpen] = useState(false);
  useEffect(() => {
    const stops = [
      keyboard.onShown(() => setIsOpen(true)),
      keyboard.onHidden(() => setIsOpen(false)),
    ];
    return () => stops.forEach((stop) => stop());
  }, []);
  return isOpen;
}
