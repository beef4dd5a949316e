import { useEffect, useRef } from 'react';

import { KeltoAlert } from '@/passenger/kit/dialogs/KeltoAlert';

/** Asks before something is told to the driver. The question disappears when the ride has moved on. */
export function useTripQuestion() {
  const takeBack = useRef(() => {});
  useEffect(() => () => takeBack.current(), []);
  return (...question: Parameters<typeof KeltoAlert.alert>): void => {
    takeBack.current = KeltoAlert.alert(...question);
  };
}
