import { AccountLeft } from '@/core/api/account';
import type { AlertButton, AlertOptions } from '@/device/system-alert/types';

import { type AlertTone, inferIcon, inferTone } from './inference';

export interface AlertRequest {
  title: string;
  message?: string;
  buttons: AlertButton[];
  options?: AlertOptions;
  tone: AlertTone;
  icon: ReturnType<typeof inferIcon>;
}

interface AlertHost {
  enqueue(request: AlertRequest): void;
  withdraw(request: AlertRequest): void;
}

let host: AlertHost | null = null;

/** Makes `next` the host that shows the dialogs. Returns a function that removes it. */
export function takeAlertHost(next: AlertHost): () => void {
  host = next;
  return () => {
    if (host === next) host = null;
  };
}

/**
 * The passenger's dialogs, which appear one after another. They take the same arguments as the
 * system's alert.
 */
export const KeltoAlert = {
  /**
   * Returns a function that closes the dialog unanswered, for a question that no longer matters.
   */
  alert(
    title: string,
    message?: string,
    buttons: AlertButton[] = [],
    options?: AlertOptions,
  ): () => void {
    if (message === AccountLeft.text) return () => {};
    const choices = buttons.length > 0 ? buttons : [{ text: 'Entendido' }];
    const tone = inferTone(title, choices);
    const request = {
      title,
      message,
      buttons: choices,
      options,
      tone,
      icon: inferIcon(tone, title),
    };
    if (host) host.enqueue(request);
    else console.warn('KeltoModalProvider no está montado.', title);
    return () => host?.withdraw(request);
  },
};
