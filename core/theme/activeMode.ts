import { createListeners } from '@/device/listeners';

import type { ThemeMode } from './themeMode';

/** The light or dark mode of one side of the app, with its listeners. */
export function createActiveMode() {
  let active: ThemeMode = 'light';
  const changes = createListeners<ThemeMode>();
  return {
    get: () => active,
    set(mode: ThemeMode) {
      if (mode === active) return;
      active = mode;
      changes.emit(mode);
    },
    subscribe: changes.subscribe,
  };
}

export type ActiveMode = ReturnType<typeof createActiveMode>;
