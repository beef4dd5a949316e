/** Takes `disabled` away again. `aria-disabled` still tells it, and the button itself refuses presses. */
export function keepFocus(button: unknown): void {
  if (button instanceof HTMLButtonElement) button.disabled = false;
}

/** Only when nothing else has it: the button that had it has gone from the page. */
export function catchFocus(element: unknown): void {
  const isLost = !document.activeElement || document.activeElement === document.body;
  if (isLost && element instanceof HTMLElement) element.focus({ preventScroll: true });
}

/**
 * The browser takes the focus from a button as soon as it is disabled. Here the button gets it back at
 * once: a dialog that opens with the same press must remember the button, to return the focus to it.
 */
export function returnFocus(): void {
  document.addEventListener(
    'focusout',
    ({ target }) => {
      if (!(target instanceof HTMLButtonElement) || !target.disabled) return;
      keepFocus(target);
      target.focus({ preventScroll: true });
    },
    { capture: true },
  );
}
