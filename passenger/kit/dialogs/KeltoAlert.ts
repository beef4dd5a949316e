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

type Enqueue = (request: AlertRequest) => void;

let host: Enqueue | null = null;

/** The last mounted dialog host. */
export function takeAlertHost(enqueue: Enqueue): () => void {
  host = enqueue;
  return () => {
    if (host === enqueue) host = null;
  };
}

/** The passenger's dialogs. Same arguments as the system's alert; they queue up. */
export const KeltoAlert = {
  alert(title: string, message?: string, buttons: AlertButton[] = [], options?: AlertOptions) {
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
    if (host) host(request);
    else console.warn('KeltoModalProvider no está montado.', title);
  },
};
