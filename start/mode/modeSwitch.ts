import { ApiError } from '@/core/api/errors';
import { read } from '@/core/api/read';
import { LOCATION_TASK } from '@/core/location/driverTracking';
import { PASSENGER_LOCATION_TASK } from '@/core/location/pickupTracking';
import { isDriverCapable, isPassengerCapable } from '@/core/session/accountRules';
import { backgroundLocation } from '@/device/background-location';
import type { SessionUser } from '@/domain/session';

/**
 * A mode can't be left while it still has live work. Each of these checks resolves if the switch
 * may go on, and otherwise rejects with a text for the user. They stop nothing: that is up to the
 * user.
 */

export const SWITCH_BLOCKING_UNIT_STATUSES = new Set([
  'ACTIVE',
  'PAUSED',
  'IN_PROGRESS',
  'STARTED',
  'ONGOING',
]);

export const SWITCH_BLOCKING_RIDE_STATUSES = new Set([
  'SEARCHING',
  'MATCHED',
  'PICKED_UP',
  'DRIVER_NEAR',
  'DRIVER_ARRIVED',
  'IN_PROGRESS',
  'NEAR_DESTINATION',
]);

interface Unit {
  status?: string | null;
  activeSession?: { status?: string | null } | null;
}

interface ActiveRide {
  status?: string | null;
  ridePhase?: string | null;
}

export async function assertDriverCanSwitch(user: SessionUser): Promise<void> {
  if (isDriverCapable(user)) {
    const driver = await read<{ units?: (Unit | null)[] } | null>('/driver/me');
    const units = Array.isArray(driver?.units) ? driver.units : [];
    const statuses = units.flatMap((unit) => [unit?.status, unit?.activeSession?.status]);
    if (isAnyIn(SWITCH_BLOCKING_UNIT_STATUSES, statuses)) {
      throw new Error(
        'Tu unidad sigue activa o pausada. Finaliza la jornada antes de cambiar a pasajero para proteger el seguimiento GPS.',
      );
    }
  }
  if (await isRunning(LOCATION_TASK)) {
    throw new Error(
      'El GPS operativo del conductor sigue activo. Finaliza la jornada antes de cambiar.',
    );
  }
}

export async function assertPassengerCanSwitch(user: SessionUser): Promise<void> {
  if (isPassengerCapable(user)) {
    const ride = await activeRide();
    if (isAnyIn(SWITCH_BLOCKING_RIDE_STATUSES, [ride?.status, ride?.ridePhase])) {
      throw new Error(
        'Tienes un viaje en curso. Finalízalo o cancélalo desde el modo pasajero antes de cambiar a conductor.',
      );
    }
  }
  if (await isRunning(PASSENGER_LOCATION_TASK)) {
    throw new Error(
      'La ubicación de recogida sigue activa. Finaliza el viaje antes de cambiar al conductor.',
    );
  }
}

async function activeRide(): Promise<ActiveRide | null> {
  try {
    return await read<ActiveRide | null>('/client/ride-requests/active', { retry: false });
  } catch (error) {
    if (error instanceof ApiError && (error.status === 401 || error.status === 404)) return null;
    throw error;
  }
}

const isAnyIn = (blocking: Set<string>, statuses: (string | null | undefined)[]) =>
  statuses.some((status) => blocking.has(String(status ?? '').toUpperCase()));

const isRunning = (taskName: string) => backgroundLocation.hasStarted(taskName).catch(() => false);
