import { useEffect, useState } from 'react';

import { motion } from '@/device/motion';

/** The system's last answer, so that later components needn't wait for one. */
let known: boolean | null = null;

/** Whether the user wants less movement; true until the system has answered. */
export function useReduceMotion(): boolean {
  return useReduceMotionAnswer() ?? true;
}

/** The same with a third state: null while the system has not answered yet. */
export function useReduceMotionAnswer(): boolean | null {
  const [reduced, setReduced] = useState(known);
  useEffect(() => {
    let mounted = true;
    const tell = (answer: boolean) => {
      known = answer;
      if (mounted) setReduced(answer);
    };
    const stop = motion.onChange(tell);
    motion
      .isReduced()
      .catch(() => false)
      .then(tell);
    return () => {
      mounted = false;
      stop();
    };
  }, []);
  return reduced;
}
