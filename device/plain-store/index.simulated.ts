/*
 * Exposes one simulated store twice: as the app's store and through its controls.
 */
import { simulatedStore } from '@/device/simulated/store';

import type { PlainStore } from './types';

const simulated = simulatedStore('plainStore');

export const plainStore: PlainStore = simulated.store;
export const plainStoreControls = simulated.controls;
