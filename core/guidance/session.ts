import { useSyncExternalStore } from 'react';

import { createListeners } from '@/device/listeners';
import type { NavigationController } from '@/device/navigation/types';

/** Guidance and its position updates outlive the screen that started them: any code may end them. */
let registered: NavigationController | null = null;
const changes = createListeners<void>();

export function registerKeltoNavigationController(controller: NavigationController | null): void {
  registered = controller;
  changes.emit();
}

/** The controller of the moment; null while the phone has none. */
export const useKeltoNavigationController = () =>
  useSyncExternalStore(changes.subscribe, () => registered);

/** Never fails: a step that the SDK refuses doesn't keep the others from running. */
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
