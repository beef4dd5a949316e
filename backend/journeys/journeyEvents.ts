import type { Ride } from '../rides/ride';
import type { Unit } from '../units/unit';

export type JourneyEvent =
  /** Anything that the driver's screens show of it. */
  { type: 'journey-changed'; unit: Unit } | { type: 'ride-offered'; unit: Unit; ride: Ride };
