/** The on-screen keyboard. Listeners are called after it has opened or closed. */
export interface Keyboard {
  onShown(listener: () => void): () => void;
  onHidden(listener: () => void): () => void;
  dismiss(): void;
  /**
   * For scroll views that close the keyboard when they are dragged. In browsers, they would also do
   * that when the page scrolls by itself, for example to the field in which somebody is typing.
   */
  dismissMode: 'on-drag' | 'none';
  /**
   * Lets a disabled button keep the focus, without accepting presses. Browsers would take the focus
   * away, a dialog couldn't return it, and screen readers would start again at the top of the page.
   */
  keepFocus(button: unknown): void;
  /**
   * Gives this element the focus if it was lost with a button that is gone from the page. Only
   * browsers lose it.
   */
  catchFocus(element: unknown): void;
}
