import { useEffect, useState } from 'react';

import { motion } from '@/device/motion';

/** Whether the user wants less movement; true until the system has answered. */
export function useReduceMotion(): boolean {
  return useReduceMotionAnswer() ?? true;
}

/** The same with a third state: null while the system has not answered yet. */
export function useReduceMotionAnswer(): boolean | null {
  const [reduced, setReduced] = useState<boolean | null>(null);
  useEffect(() => {
    let mounted = true;
    const stop = motion.onChange(setReduced);
    motion
      .isReduced()
      .catch(() => false)
      .then((answer) => mounted && setReduced(answer));
    return () => {
      mounted = false;
      stop();
    };
  }, []);
  return reduced;
}
