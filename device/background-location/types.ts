import type { Fix, LocationPermission } from '@/device/location/types';

export interface BackgroundUpdateOptions {
  intervalMs: number;
  distanceMeters: number;
  /** The notification that the system shows while the updates run. */
  notice: { title: string; body: string; color: string };
}

/** Fixes oldest first, or the reason why the system has none. */
export type LocationBatch = { fixes: Fix[] } | { error: string };

/**
 * High-accuracy positions that continue while the app is minimised or closed. The system may start
 * the app without a screen, just to hand a batch to its task. So define each task when its module
 * is loaded, and read all that it needs from the device stores.
 */
export interface BackgroundLocation {
  permission(): Promise<LocationPermission>;
  requestPermission(): Promise<LocationPermission>;
  /** Does nothing if the task is already defined. */
  defineTask(taskName: string, body: (batch: LocationBatch) => Promise<void>): void;
  start(taskName: string, options: BackgroundUpdateOptions): Promise<void>;
  stop(taskName: string): Promise<void>;
  hasStarted(taskName: string): Promise<boolean>;
  /**
   * Calls the listener every two minutes while updates run, even if the phone is locked and stands
   * still. Returns a function that ends this.
   */
  onWake(listener: () => void): () => void;
}
