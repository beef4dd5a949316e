import { createListeners } from '@/device/listeners';

import type { ThemeMode } from './themeMode';

export { KELTO_THEME_STORAGE_KEY } from '@/core/storage/keys';

/** Keeps the driver's and the passenger's theme in step while both are on screen. */
const bus = createListeners<ThemeMode>();

export const publishSharedKeltoTheme = bus.emit;
export const subscribeSharedKeltoTheme = bus.subscribe;
