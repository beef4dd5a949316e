import { metersBetween } from '@/domain/coordinates';
import type { PickupMode, RideRequest } from '@/domain/rides';

import { originOf } from '../live/figures';
import { finiteLatLng, shortAddress } from '../places';
import { meetingPointOf } from '../rideFacts';
import { type NO_CHOICES, NO_DESTINATION, type PlanState } from './state';

/** What a plan copies from a ride, so that the passenger can request the same again. */

const ON_THE_SPOT_METERS = 25;

/**
 * Whether the plan has a pickup that was chosen on the map for another trip. That is so if this
 * ride starts elsewhere.
 */
export function losesPickup(ride: RideRequest, { originIsPinned, origin }: PlanState): boolean {
  const start = originOf(ride);
  return originIsPinned && !(start && metersBetween(start, origin) <= ON_THE_SPOT_METERS);
}

/** `isOwn` tells whether the ride was requested from this plan. */
export function takenOver(ride: RideRequest, plan: PlanState, isOwn: boolean): Partial<PlanState> {
  const mode = ride.pickupMode || ride.pickupExperience?.mode || pickupModeByPlace(ride);
  return {
    pickupQuestionIsOpen: false,
    termsAreAsked: false,
    saveFormIsOpen: false,
    // Keep the quote if it is the ride's own. While a driver is being searched for, the map shows
    // the quote's route and driver.
    ...(!isOwn && { quote: null, quotedKey: '' }),
    ...(losesPickup(ride, plan) && { originIsPinned: false }),
    ...destinationOf(ride, plan),
    ...wishesOf(ride),
    ...((mode === 'WALK_TO_PICKUP' || mode === 'AUTO_DETOUR') && { pickupChoice: mode }),
    ...(ride.paymentMethod && { paymentMethod: ride.paymentMethod }),
    ...(ride.paymentExchangeRate > 0 && { exchangeRate: ride.paymentExchangeRate }),
  };
}

function destinationOf(
  ride: RideRequest,
  { destination: known, params }: PlanState,
): Partial<PlanState> {
  const point = finiteLatLng(ride.destinationLat, ride.destinationLng);
  // A ride with a free drop-off has no destination. Remove the one of an earlier plan, unless this
  // plan has a free drop-off too.
  if (!point) return params.quickFlexible ? {} : { ...NO_DESTINATION, query: '' };
  const label = shortAddress(ride.destinationLabel, 'Tu destino');
  const isSame = known?.latitude === point.latitude && known.longitude === point.longitude;
  return {
    query: label,
    ...(!isSame && { destination: { ...point, label, address: label }, route: null }),
  };
}

/** All choices for a ride except the payment method, which not every ride has. */
const wishesOf = (ride: RideRequest): Wishes => ({
  arrivalMode: ride.arrivalMode === 'DIRECT_DESTINATION' ? 'DIRECT' : 'CORRIDOR',
  rideType: ride.exclusiveRide ? 'PRIVATE' : 'SHARED',
  comfort: ride.comfortPreference || 'ANY',
  partySize: Math.min(4, Math.max(1, ride.riderCount || ride.partySize || 1)),
});

type Wishes = Omit<Pick<PlanState, keyof typeof NO_CHOICES>, 'paymentMethod' | 'paymentIsChosen'>;

/**
 * Works out the pickup mode for a record without one. If the meeting point is where the passenger
 * is, the vehicle comes to them.
 */
function pickupModeByPlace(ride: RideRequest): PickupMode | undefined {
  const [origin, meeting] = [originOf(ride), meetingPointOf(ride)];
  if (!origin || !meeting) return undefined;
  return metersBetween(origin, meeting) > ON_THE_SPOT_METERS ? 'WALK_TO_PICKUP' : 'AUTO_DETOUR';
}
