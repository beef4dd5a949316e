/*
 * Shows a notice when the session ends, or holds it back until the app is visible. The two effects
 * share refs, so the listener, registered once, still reads the current visibility.
 */
import { useEffect, useRef } from 'react';

import { onSessionEnded } from '@/core/session/session';
import { showKeltoAlert } from '@/core/ui/dialogs';

/** Tells the user that their session has ended. Waits until the app's screens are visible. */
export function useSessionEndedNotice(isAppVisible: boolean): void {
  const isDue = useRef(false);
  const mayShow = useRef(isAppVisible);

  useEffect(() => {
    mayShow.current = isAppVisible;
    if (isAppVisible && isDue.current) tell();
    // Cleared after use, so hiding and showing the app doesn't repeat the notice.
    isDue.current = false;
  }, [isAppVisible]);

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
    endsOthers: true,
  });
