import { useEffect, useRef } from 'react';

import { KeltoAlert } from '@/passenger/kit/dialogs/KeltoAlert';

/**
 * Asks the passenger to confirm before something is sent to the driver. The question closes with
 * the component that asked it, when the ride has moved on.
 */
export function useTripQuestion() {
  const takeBack = useRef(() => {});
  useEffect(() => () => takeBack.current(), []);
  return (...question: Parameters<typeof KeltoAlert.alert>): void => {
    takeBack.current = KeltoAlert.alert(...question);
  };
}
