/** The on-screen keyboard. Reports after the keyboard has come up or gone. */
export interface Keyboard {
  onShown(listener: () => void): () => void;
  onHidden(listener: () => void): () => void;
  dismiss(): void;
  /**
   * A browser takes the focus from a button that is disabled, and a dialog can't give it back: whoever
   * doesn't see the page stands at its beginning. This leaves such a button the focus; presses stay off.
   */
  keepFocus(button: unknown): void;
  /** With a button that goes the focus is lost in a browser: then this element takes it. */
  catchFocus(element: unknown): void;
}
