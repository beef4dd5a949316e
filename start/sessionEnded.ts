import { useEffect, useRef } from 'react';

import { onSessionEnded } from '@/core/session/session';
import { showKeltoAlert } from '@/core/ui/dialogs';

/** Tells the user that their session has ended. Waits until the splash is gone. */
export function useSessionEndedNotice(isSplashGone: boolean): void {
  const isDue = useRef(false);
  const mayShow = useRef(isSplashGone);

  useEffect(() => {
    mayShow.current = isSplashGone;
    if (isSplashGone && isDue.current) tell();
    isDue.current = false;
  }, [isSplashGone]);

  useEffect(
    () =>
      onSessionEnded(() => {
        if (mayShow.current) tell();
        else isDue.current = true;
      }),
    [],
  );
}

const tell = () =>
  void showKeltoAlert({
    title: 'Tu sesión venció',
    message: 'Inicia sesión nuevamente.',
    icon: 'lock-closed-outline',
  });
