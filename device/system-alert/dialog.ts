import { addStyles, element } from '@/device/page';

import type { AlertButton } from './types';

/**
 * A dialog above the whole page. Browsers need it because react-native-web's alert shows nothing
 * there. The simulated phone also uses it for the questions of its own system. The browser's modal
 * dialog keeps the focus, blocks the page and returns the focus afterwards. It is even above every
 * modal of the app.
 */
export interface DialogContent {
  title: string;
  message?: string;
  buttons: AlertButton[];
  cancelable?: boolean;
  onDismiss?: () => void;
  /** Shown between the text and the buttons. */
  extra?: HTMLElement;
}

let lastId = 0;

/** Opens the dialog. Returns a function that closes it without an answer. */
export function openDialog(content: DialogContent): () => void {
  addStyles('system-dialog-styles', STYLES);
  const id = `system-dialog-${(lastId += 1)}`;
  const dialog = element('dialog', 'system-dialog');
  dialog.setAttribute('role', 'alertdialog');
  dialog.setAttribute('aria-labelledby', `${id}-title`);

  const title = element('h2', '', content.title);
  title.id = `${id}-title`;
  dialog.append(title);
  if (content.message) {
    const message = element('p', '', content.message);
    message.id = `${id}-message`;
    dialog.setAttribute('aria-describedby', message.id);
    dialog.append(message);
  }
  if (content.extra) dialog.append(content.extra);

  const close = () => {
    if (!dialog.isConnected) return false;
    if (dialog.open) dialog.close?.();
    dialog.remove();
    return true;
  };
  const dismiss = () => {
    if (content.cancelable && close()) content.onDismiss?.();
  };

  const row = element('div', 'system-dialog-buttons');
  for (const { text, style, onPress } of content.buttons) {
    const button = element('button', style === 'destructive' ? 'destructive' : '', text);
    button.type = 'button';
    button.addEventListener('click', () => {
      if (close()) onPress?.();
    });
    row.append(button);
  }
  dialog.append(row);

  dialog.addEventListener('cancel', (event) => {
    event.preventDefault();
    dismiss();
  });
  // A click on the backdrop has the dialog itself as its target. So does a click on the dialog's
  // padding, so check where it was.
  dialog.addEventListener('click', (event) => {
    if (event.target === dialog && !isInside(dialog, event)) dismiss();
  });
  // The app behind the dialog also listens for keys, but none of them is meant for it now.
  dialog.addEventListener('keydown', (event) => event.stopPropagation());

  document.body.append(dialog);
  if (dialog.showModal) dialog.showModal();
  else dialog.setAttribute('open', '');
  row.querySelector<HTMLButtonElement>('button:last-child')?.focus();
  return () => void close();
}

/** Asks a question. Resolves to the text of the chosen button. */
export function askOnScreen(question: {
  title: string;
  message?: string;
  choices: string[];
  extra?: HTMLElement;
}): Promise<string> {
  return new Promise((resolve) => {
    openDialog({
      ...question,
      buttons: question.choices.map((text) => ({ text, onPress: () => resolve(text) })),
    });
  });
}

function isInside(dialog: HTMLElement, { clientX, clientY }: MouseEvent): boolean {
  const { left, right, top, bottom } = dialog.getBoundingClientRect();
  return clientX >= left && clientX <= right && clientY >= top && clientY <= bottom;
}

const STYLES = `
.system-dialog {
  box-sizing: border-box; width: min(340px, calc(100% - 48px)); max-height: calc(100% - 48px);
  padding: 24px 24px 12px; border: 0; border-radius: 28px; overflow: auto;
  font: 400 15px/1.45 system-ui, sans-serif; text-align: start;
  background: #fff; background: light-dark(#fff, #1d2536);
  color: #3c4658; color: light-dark(#3c4658, #c6cfdf);
  box-shadow: 0 12px 40px rgb(0 0 0 / .3);
}
.system-dialog::backdrop { background: rgb(4 12 28 / .55); }
.system-dialog h2 {
  margin: 0 0 12px; font-size: 20px; font-weight: 600; line-height: 1.25;
  color: #101828; color: light-dark(#101828, #f4f7fc);
}
.system-dialog p { margin: 0 0 12px; white-space: pre-line; overflow-wrap: anywhere; }
.system-dialog-buttons { display: flex; flex-wrap: wrap; justify-content: flex-end; gap: 4px; }
.system-dialog-buttons button {
  min-height: 48px; padding: 10px 12px; border: 0; border-radius: 24px; cursor: pointer;
  font: 600 15px/1.2 system-ui, sans-serif; background: none;
  color: #0b4fb8; color: light-dark(#0b4fb8, #a9c8ff);
}
.system-dialog-buttons button.destructive { color: #b42318; color: light-dark(#b42318, #ffb4ab); }
.system-dialog-buttons button:hover { background: rgb(120 150 200 / .16); }
.system-dialog-buttons button:focus-visible { outline: 2px solid currentColor; outline-offset: -2px; }
`;
