import { read } from '@/core/api/read';
import { driverKeys } from '@/core/data/keys';
import { driverQueries } from '@/core/data/queryClient';
import {
  flushOfflineQueue,
  type OfflineQueueItem,
  readOfflineQueue,
} from '@/core/location/offlineQueue';
import type { DriverRecord } from '@/domain/drivers';
import type { DriverUnit } from '@/domain/units';

/** Whether a unit is at work, as its driver last set it. The service may learn about it later. */

type Status = DriverUnit['status'];
type Driver = Partial<DriverRecord> | null;

export const isAtWork = (unit: { status: Status } | null | undefined) =>
  unit?.status === 'ACTIVE' || unit?.status === 'PAUSED';

/**
 * Sends what the driver did without a connection, so that the next answers include it. Resolves to
 * false if that failed.
 */
export async function tellWhatWaits(): Promise<boolean> {
  if ((await readOfflineQueue()).length === 0) return true;
  return flushOfflineQueue().then(
    () => true,
    () => false,
  );
}

/** Applies the driver's last pause or resume, if the phone couldn't send it yet. */
export function withSavedStatus<Unit extends { id: string; status: Status }>(
  unit: Unit,
  waiting: readonly OfflineQueueItem[],
): Unit {
  const last = waiting
    .filter(({ kind, unitId }) => unitId === unit.id && (kind === 'PAUSE' || kind === 'RESUME'))
    .at(-1);
  if (!last || !isAtWork(unit)) return unit;
  return { ...unit, status: last.kind === 'PAUSE' ? 'PAUSED' : 'ACTIVE' };
}

/** The signed-in driver's record, with the units as the driver left them. */
export async function readDriver(): Promise<Driver> {
  const isTold = await tellWhatWaits();
  const driver = await read<Driver>('/driver/me');
  if (isTold) return driver;
  const waiting = await readOfflineQueue();
  return withUnits(driver, (unit) => withSavedStatus(unit, waiting));
}

/**
 * Shows a unit's new status on the home screen. That is below the operation screen, and may have no
 * connection when the driver returns to it.
 */
export function showAtHome(unitId: string, status: Status): void {
  driverQueries.setQueryData<Driver>(
    driverKeys.me,
    // A home that was never open has nothing to correct.
    (driver) =>
      driver && withUnits(driver, (unit) => (unit.id === unitId ? { ...unit, status } : unit)),
  );
}

const withUnits = (driver: Driver, change: (unit: DriverUnit) => DriverUnit): Driver =>
  Array.isArray(driver?.units) ? { ...driver, units: driver.units.map(change) } : driver;
