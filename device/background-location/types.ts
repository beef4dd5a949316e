import type { Fix, LocationPermission } from '@/device/location/types';

export interface BackgroundUpdateOptions {
  intervalMs: number;
  distanceMeters: number;
  /** The notice that the system shows for as long as updates run. */
  notice: { title: string; body: string; color: string };
}

/** Fixes oldest first, or the reason why the system has none. */
export type LocationBatch = { fixes: Fix[] } | { error: string };

/**
 * High-accuracy positions that go on while the app is minimised or closed. The system may start the
 * app without any screen to hand a batch to its task: a task is therefore defined when its module
 * is loaded, and reads all that it needs from the device stores.
 */
export interface BackgroundLocation {
  permission(): Promise<LocationPermission>;
  requestPermission(): Promise<LocationPermission>;
  /** Has no effect when the task is defined already. */
  defineTask(taskName: string, body: (batch: LocationBatch) => Promise<void>): void;
  start(taskName: string, options: BackgroundUpdateOptions): Promise<void>;
  stop(taskName: string): Promise<void>;
  hasStarted(taskName: string): Promise<boolean>;
}
