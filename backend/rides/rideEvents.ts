import type { Unit } from '../units/unit';
import type { Ride } from './ride';

export type RideEvent =
  | { type: 'ride-matched'; ride: Ride; unit: Unit }
  | { type: 'ride-changed'; ride: Ride }
  /** Its payment has arrived, whoever confirmed it. */
  | { type: 'ride-paid'; ride: Ride }
  | { type: 'vehicle-near' | 'vehicle-arrived' | 'ride-completed' | 'ride-expired'; ride: Ride }
  /** Money came back to the passenger's balance. */
  | { type: 'ride-refunded'; ride: Ride; cents: number }
  /** Something that the driver must decide. */
  | { type: 'passenger-asks'; ride: Ride; message: string }
  | { type: 'ride-cancelled'; ride: Ride; reason: string };
