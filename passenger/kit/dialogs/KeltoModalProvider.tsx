/*
 * Keeps the passenger's alerts in a queue and shows them one at a time in a single dialog layer.
 * While mounted, the provider is the host that `KeltoAlert` hands its requests to. A request
 * leaves the queue when its dialog has closed or when its caller withdraws it, and the next one
 * then takes its place.
 */
import { type ReactNode, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { Easing } from 'react-native';

import { type DialogContent, DialogLayer, type DialogMotion } from '@/core/ui/DialogLayer';

import type { AlertTone } from './inference';
import { type AlertRequest, takeAlertHost } from './KeltoAlert';

const MOTION: DialogMotion = {
  veilMs: 150,
  card: { damping: 19, stiffness: 245, mass: 0.76 },
  leaveMs: 105,
  leaveEasing: Easing.in(Easing.quad),
  pressedOpacity: 0.82,
};

const TONES: Record<AlertTone, { tile: string; color: string }> = {
  info: { tile: '#EAF2FF', color: '#071E46' },
  success: { tile: '#ECFBEF', color: '#18A96F' },
  warning: { tile: '#FFF5D8', color: '#F59E0B' },
  danger: { tile: '#FFF0F1', color: '#E44949' },
};

const ROLES = { default: 'primary', cancel: 'secondary', destructive: 'danger' } as const;

/** Draws the passenger's screens and, above them, the dialogs that `KeltoAlert` asks for. */
export function KeltoModalProvider({ children }: { children: ReactNode }) {
  // Holds the shown request too, at the front, with the waiting ones behind it.
  const queue = useRef<AlertRequest[]>([]);
  const [shown, setShown] = useState<AlertRequest | null>(null);
  const content = useMemo(() => shown && contentOf(shown), [shown]);

  // Requests are compared by identity, so two alerts with the same words stay separate. The queue
  // is shortened first, because the state update reads its new front. Withdrawing a waiting
  // request leaves the shown one alone.
  function leave(request: AlertRequest) {
    queue.current = queue.current.filter((each) => each !== request);
    setShown((current) => (current === request ? (queue.current[0] ?? null) : current));
  }

  // A layout effect, because effects of the screens inside may already open a dialog.
  useLayoutEffect(
    () =>
      takeAlertHost({
        enqueue(request) {
          queue.current.push(request);
          setShown((current) => current ?? request);
        },
        withdraw: leave,
      }),
    [],
  );

  // The request leaves before its callback runs, so an alert raised by that callback joins the end
  // of the queue. `shown` still refers to the answered request here. A null button means that the
  // dialog closed without an answer.
  function onClosed(button: number | null) {
    if (shown) leave(shown);
    if (button === null) shown?.options?.onDismiss?.();
    else shown?.buttons[button]?.onPress?.();
  }

  return (
    <>
      {children}
      <DialogLayer content={content} motion={MOTION} onClosed={onClosed} />
    </>
  );
}

/**
 * The buttons must keep their order, since `onClosed` finds the pressed one by its index.
 */
const contentOf = ({
  title,
  message,
  buttons,
  options,
  tone,
  icon,
}: AlertRequest): DialogContent => ({
  title,
  message,
  icon: { ...TONES[tone], name: icon },
  buttons: buttons.map(({ text, style = 'default' }) => ({
    text: text || 'Aceptar',
    role: ROLES[style],
  })),
  mustBeAnswered: options?.cancelable === false,
});
