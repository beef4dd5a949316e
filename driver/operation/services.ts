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

/** What an operation needs of the device on which it runs. */
export interface OperationServices {
  /** Asks the driver for what tracking needs. Fails with the words for them. */
  prepareTracking(): Promise<unknown>;
  /** Positions go on while the screen is away. Fails with the words for the driver. */
  startTracking(unitId: string): Promise<unknown>;
  /**
   * Starts tracking without asking the driver anything, as soon as the phone allows it. Returns the way to
   * stop.
   */
  keepTracking(unitId: string): () => void;
  stopTracking(): Promise<unknown>;
  /** Ends the tracking of this unit only: by now the phone may follow another one of the driver. */
  endTrackingOf(unitId: string): Promise<unknown>;
  recoverTracking(): Promise<unknown>;
  /** Whether the background task has just posted the unit's position. */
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
