/**
 * Removes the `disabled` attribute, so that the button can have the focus. `aria-disabled` stays,
 * and the button itself ignores presses.
 */
export function keepFocus(button: unknown): void {
  if (button instanceof HTMLButtonElement) button.disabled = false;
}

/**
 * Focuses an element if nothing else has the focus, because the button that had it is gone from the
 * page.
 */
export function catchFocus(element: unknown): void {
  const isLost = !document.activeElement || document.activeElement === document.body;
  if (isLost && element instanceof HTMLElement) element.focus({ preventScroll: true });
}

/**
 * Browsers take the focus from a button as soon as it is disabled. This returns it at once: a
 * dialog that opens with the same press must remember the button, to return the focus to it.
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

/**
 * Closes the on-screen keyboard by leaving the field. A button keeps the focus: somebody may have
 * pressed it with a key.
 */
export function leaveField(): void {
  const { activeElement } = document;
  const isField =
    activeElement instanceof HTMLInputElement || activeElement instanceof HTMLTextAreaElement;
  if (isField) activeElement.blur();
}
