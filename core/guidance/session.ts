import type { NavigationController } from '@/device/navigation/types';

/** Guidance and its position updates outlive the screen that started them: any code may end them. */
let registered: NavigationController | null = null;

export function registerKeltoNavigationController(controller: NavigationController | null): void {
  registered = controller;
}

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
