import { useSyncExternalStore } from 'react';

import { createListeners } from '@/device/listeners';
import type { NavigationController } from '@/device/navigation/types';

/**
 * Kept outside the screens, since guidance and its position updates outlive the screen that started
 * them. Any code can end them.
 */
let registered: NavigationController | null = null;
const changes = createListeners<void>();

export function registerKeltoNavigationController(controller: NavigationController | null): void {
  registered = controller;
  changes.emit();
}

/** The current controller, or null if the phone has none. */
export const useKeltoNavigationController = () =>
  useSyncExternalStore(changes.subscribe, () => registered);

/**
 * Ends guidance and its position updates. Never fails: if the SDK refuses a step, the others still
 * run.
 */
export async function stopKeltoNavigationSession(): Promise<void> {
  const controller = registered;
  const steps = [
    () => controller?.stopGuidance?.(),
    () => controller?.clearDestinations?.(),
    () => controller?.setBackgroundLocationUpdatesEnabled?.(false),
    () => controller?.stopUpdatingLocation?.(),
  ];
  for (const step of steps) {
    try {
      await step();
    } catch {
      // Most often there was nothing to end.
    }
  }
}
