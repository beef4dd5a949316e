/** What `aria-disabled` says remains, and the button itself refuses presses. */
export function keepFocus(button: unknown): void {
  if (button instanceof HTMLButtonElement) button.disabled = false;
}

/**
 * The browser takes the focus at the very moment. It goes back at once: a dialog that opens with the same
 * press remembers who had it.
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
