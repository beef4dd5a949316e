import { AccountLeft } from '@/core/api/account';

import type { IconName } from './Icon';

/**
 * The app's questions and messages. Their promises never reject. A dialog gives no choice if it is
 * dismissed, refused because the same one is already on screen, or replaced by a newer one.
 */

export type DialogTone = 'info' | 'success' | 'warning' | 'danger';

export interface DialogAction {
  id: string;
  text: string;
  role?: 'primary' | 'secondary' | 'danger';
  icon?: IconName;
}

interface DialogOptions {
  title: string;
  message?: string;
  tone?: DialogTone;
  icon?: IconName;
  /** Closes the open dialog instead of waiting for its answer, which no longer matters. */
  endsOthers?: boolean;
}

export interface DialogRequest extends DialogOptions {
  actions: DialogAction[];
  /** Called with the id of the pressed action, or null. */
  settle(choice: string | null): void;
}

type Presenter = (request: DialogRequest) => void;

let presenter: Presenter | null = null;

/**
 * Registers the provider that shows the dialogs: always the one that was mounted last. Returns a
 * function that unregisters it.
 */
export function takeDialogPresenter(own: Presenter): () => void {
  presenter = own;
  return () => {
    if (presenter === own) presenter = null;
  };
}

function present(options: Omit<DialogRequest, 'settle'>): Promise<string | null> {
  if (options.message === AccountLeft.text) return Promise.resolve(null);
  const current = presenter;
  if (!current) {
    console.warn('KeltoModalProvider no está montado.');
    return Promise.resolve(null);
  }
  return new Promise((settle) => current({ ...options, settle }));
}

export async function showKeltoAlert({
  buttonText = 'Entendido',
  ...options
}: DialogOptions & { buttonText?: string }): Promise<void> {
  await present({ ...options, actions: [{ id: 'ok', text: buttonText, role: 'primary' }] });
}

interface ConfirmOptions extends DialogOptions {
  confirmText?: string;
  cancelText?: string;
  destructive?: boolean;
}

/** True exactly when the user pressed the confirming button. */
export async function showKeltoConfirm({
  confirmText = 'Confirmar',
  cancelText = 'Cancelar',
  destructive = false,
  ...options
}: ConfirmOptions): Promise<boolean> {
  const choice = await present({
    ...options,
    tone: destructive ? 'danger' : options.tone,
    actions: [
      { id: 'cancel', text: cancelText, role: 'secondary' },
      { id: 'confirm', text: confirmText, role: destructive ? 'danger' : 'primary' },
    ],
  });
  return choice === 'confirm';
}

/** The id of the pressed action, or null. */
export const showKeltoActions = (options: DialogOptions & { actions: DialogAction[] }) =>
  present(options);
