import { stopKeltoNavigationSession } from '@/core/guidance/session';
import {
  allowTracking,
  endTrackingOf,
  hasRecentBackgroundPublish,
  keepTracking,
  recoverBackgroundTracking,
  startBackgroundTracking,
  stopBackgroundTracking,
} from '@/core/location/driverTracking';
import { sendLocalDriverAlert } from '@/core/push/driverPush';

/** What an operation needs of the place where it runs; a browser tab has its own. */
export interface OperationServices {
  /** Asks the driver for what tracking needs. Fails with the words for them. */
  allowTracking(): Promise<unknown>;
  /** Positions go on while the screen is away. Fails with the words for the driver. */
  startTracking(unitId: string): Promise<unknown>;
  /** Starts it without a question, once the phone can. Returns the way to stop. */
  keepTracking(unitId: string): () => void;
  stopTracking(): Promise<unknown>;
  /** The phone may be following another unit of the driver by now: that one goes on. */
  endTrackingOf(unitId: string): Promise<unknown>;
  recoverTracking(): Promise<unknown>;
  /** Somebody else posts the unit's position already. */
  hasRecentPublish(maxAgeMs: number): Promise<boolean>;
  endGuidance(): Promise<unknown>;
  alert: typeof sendLocalDriverAlert;
}

export const phoneServices: OperationServices = {
  allowTracking,
  startTracking: startBackgroundTracking,
  keepTracking,
  stopTracking: stopBackgroundTracking,
  endTrackingOf,
  recoverTracking: recoverBackgroundTracking,
  hasRecentPublish: hasRecentBackgroundPublish,
  endGuidance: stopKeltoNavigationSession,
  alert: sendLocalDriverAlert,
};
