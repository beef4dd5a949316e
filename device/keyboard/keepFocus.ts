/** What `aria-disabled` says remains, and the button itself refuses presses. */
export function keepFocus(button: unknown): void {
  if (button instanceof HTMLButtonElement) button.disabled = false;
}

/** The browser takes the focus at the very moment: it goes back before anybody hears of it. */
export function returnFocus(): void {
  document.addEventListener(
    'focusout',
    ({ target }) => {
      if (!(target instanceof HTMLButtonElement) || !target.disabled) return;
      queueMicrotask(() => {
        if (document.activeElement === document.body) target.focus({ preventScroll: true });
      });
    },
    { capture: true },
  );
}
