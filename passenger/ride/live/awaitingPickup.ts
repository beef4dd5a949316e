import type { RideRequest } from '@/domain/rides';
import { codeOf } from '@/domain/tripPayment';

const OVER = ['CANCELLED', 'EXPIRED', 'NO_SHOW', 'COMPLETED', 'FAILED'];
const ABOARD = ['PICKED_UP', 'BOARDED', 'IN_PROGRESS'];
const ABOARD_PHASES = ['IN_PROGRESS', 'NEAR_DESTINATION'];
const AWAITED = ['MATCHED', 'DRIVER_EN_ROUTE', 'DRIVER_NEAR', 'DRIVER_ARRIVED'];
const AWAITED_PHASES = ['MATCHED', 'DRIVER_NEAR', 'DRIVER_ARRIVED', 'BOARDING_SUGGESTED'];

type Stage = Pick<RideRequest, 'id'> & { status?: string; ridePhase?: string };

/**
 * Whether the passenger has a vehicle but isn't aboard yet. Only then does the app share their
 * position.
 */
export function isPassengerAwaitingPickup(ride: Stage | null | undefined): boolean {
  if (!ride?.id) return false;
  const status = codeOf(ride.status);
  const phase = codeOf(ride.ridePhase);
  if (OVER.includes(status) || OVER.includes(phase)) return false;
  if (ABOARD.includes(status) || ABOARD_PHASES.includes(phase)) return false;
  return AWAITED.includes(status) || AWAITED_PHASES.includes(phase);
}
