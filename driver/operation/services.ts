import { stopKeltoNavigationSession } from '@/core/guidance/session';
import {
  hasRecentBackgroundPublish,
  recoverBackgroundTracking,
  startBackgroundTracking,
  stopBackgroundTracking,
} from '@/core/location/driverTracking';
import { sendLocalDriverAlert } from '@/core/push/driverPush';

/** What an operation needs of the place where it runs; a browser tab has its own. */
export interface OperationServices {
  /** Positions go on while the screen is away. Fails with the words for the driver. */
  startTracking(unitId: string): Promise<unknown>;
  stopTracking(): Promise<unknown>;
  recoverTracking(): Promise<unknown>;
  /** Somebody else posts the unit's position already. */
  hasRecentPublish(maxAgeMs: number): Promise<boolean>;
  endGuidance(): Promise<unknown>;
  alert: typeof sendLocalDriverAlert;
}

export const phoneServices: OperationServices = {
  startTracking: startBackgroundTracking,
  stopTracking: stopBackgroundTracking,
  recoverTracking: recoverBackgroundTracking,
  hasRecentPublish: hasRecentBackgroundPublish,
  endGuidance: stopKeltoNavigationSession,
  alert: sendLocalDriverAlert,
};
