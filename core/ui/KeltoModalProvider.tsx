/*
 * Puts one dialog at a time above the app. A request reaches the presenter registered here,
 * `receive` places it in the queue, and the shown one becomes the content of `DialogLayer`. When
 * that layer reports that it has closed, the waiting request moves up and the closed one is
 * settled with the id of the chosen action, or with null.
 */
import { type ReactNode, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react';

import { haptics } from '@/device/haptics';

import { type DialogContent, DialogLayer, type DialogMotion } from './DialogLayer';
import { EMPTY_QUEUE, receive } from './dialogQueue';
import { type DialogRequest, type DialogTone, takeDialogPresenter } from './dialogs';
import { LastMoment } from './FirstMoment';

const MOTION: DialogMotion = {
  veilMs: 180,
  card: { damping: 18, stiffness: 230, mass: 0.8 },
  leaveMs: 120,
  pressedOpacity: 0.88,
};

const TONES = {
  info: { tile: '#EAF2FF', color: '#071E46', name: 'information-circle-outline' },
  success: { tile: '#EDFFD8', color: '#18A96B', name: 'checkmark-circle-outline' },
  warning: { tile: '#FFF5D8', color: '#F59E0B', name: 'warning-outline' },
  danger: { tile: '#FFF0F1', color: '#E44949', name: 'alert-circle-outline' },
} as const satisfies Record<DialogTone, object>;

/**
 * Tones without an entry, such as `info`, give no haptic signal.
 */
const FEEL: Partial<Record<DialogTone, () => void>> = {
  success: haptics.success,
  warning: haptics.warning,
  danger: haptics.error,
};

/** Renders the app and, above it, the current dialog. */
export function KeltoModalProvider({ children }: { children: ReactNode }) {
  // A ref beside the state, because the presenter is registered once and its closure would keep
  // seeing the first `shown`.
  const queue = useRef(EMPTY_QUEUE);
  const [shown, setShown] = useState<DialogRequest | null>(null);
  const content = useMemo(() => shown && contentOf(shown), [shown]);

  // A layout effect, because effects of the screens inside may already open a dialog.
  useLayoutEffect(
    () =>
      takeDialogPresenter((request) => {
        const { queue: next, refused } = receive(queue.current, request);
        queue.current = next;
        setShown(next.shown);
        refused.forEach((other) => other?.settle(null));
      }),
    [],
  );

  useEffect(() => {
    if (shown) FEEL[shown.tone ?? 'info']?.();
  }, [shown]);

  function onClosed(button: number | null) {
    // Another one may have taken its place while it faded.
    if (queue.current.shown !== shown) return;
    // Advance the queue before settling, so that a request made in response to the answer meets
    // the new queue.
    queue.current = { shown: queue.current.waiting, waiting: null };
    setShown(queue.current.shown);
    // `contentOf` keeps the order of the actions, so button 1 is `actions[1]`.
    shown?.settle(button === null ? null : (shown.actions[button]?.id ?? null));
  }

  return (
    <>
      {children}
      <LastMoment />
      <DialogLayer content={content} motion={MOTION} onClosed={onClosed} />
    </>
  );
}

function contentOf({ title, message, actions, icon, tone = 'info' }: DialogRequest): DialogContent {
  const look = TONES[tone];
  return {
    title,
    message,
    icon: { ...look, name: icon ?? look.name },
    buttons: actions.map(({ role = 'primary', ...action }) => ({ role, ...action })),
  };
}
