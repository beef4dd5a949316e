import { stopKeltoNavigationSession } from '@/core/guidance/session';
import {
  endTrackingOf,
  hasRecentBackgroundPublish,
  keepTracking,
  prepareTracking,
  recoverBackgroundTracking,
  startBackgroundTracking,
  stopBackgroundTracking,
} from '@/core/location/driverTracking';
import { sendLocalDriverAlert } from '@/core/push/driverPush';

/** What the operation screen needs from the phone. */
export interface OperationServices {
  /**
   * Asks the driver for the permissions that tracking needs, and starts the position updates before
   * there is a unit to send them for. Without a permission, or while location is off, it rejects
   * with the message for the driver.
   */
  prepareTracking(): Promise<unknown>;
  /**
   * Sends positions even while the app is in the background. If that fails, it rejects with the
   * message for the driver.
   */
  startTracking(unitId: string): Promise<unknown>;
  /**
   * Starts tracking as soon as the phone allows it, without asking the driver anything. Returns a
   * function that stops trying.
   */
  keepTracking(unitId: string): () => void;
  stopTracking(): Promise<unknown>;
  /**
   * Stops tracking this unit. If the phone already tracks another of the driver's units, it
   * continues with that one. An empty id stops only updates that belong to no unit.
   */
  endTrackingOf(unitId: string): Promise<unknown>;
  recoverTracking(): Promise<unknown>;
  /** Whether the background task has sent the unit's position in the last `maxAgeMs`. */
  hasRecentPublish(maxAgeMs: number): Promise<boolean>;
  endGuidance(): Promise<unknown>;
  alert: typeof sendLocalDriverAlert;
}

export const phoneServices: OperationServices = {
  prepareTracking,
  startTracking: startBackgroundTracking,
  keepTracking,
  stopTracking: stopBackgroundTracking,
  endTrackingOf,
  recoverTracking: recoverBackgroundTracking,
  hasRecentPublish: hasRecentBackgroundPublish,
  endGuidance: stopKeltoNavigationSession,
  alert: sendLocalDriverAlert,
};
