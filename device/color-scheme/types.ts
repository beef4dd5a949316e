export interface ColorScheme {
  /** Keyboards, menus and system dialogs of the app follow this choice. */
  use(mode: 'light' | 'dark'): void;
}
