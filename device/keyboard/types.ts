/** The on-screen keyboard. Reports after the keyboard has come up or gone. */
export interface Keyboard {
  onShown(listener: () => void): () => void;
  onHidden(listener: () => void): () => void;
  dismiss(): void;
}
