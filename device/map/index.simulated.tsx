import { hasScreen } from '@/device/page';

import * as browser from './BrowserMap';
import * as memory from './MemoryMap';

export { PROVIDER_GOOGLE } from './types';

/**
 * The phone on the desk draws the town. A phone without a screen only remembers what would be
 * drawn.
 */
export const { MapView, Marker, Polyline } = hasScreen ? browser : memory;
