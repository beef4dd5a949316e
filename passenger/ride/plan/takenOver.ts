import { metersBetween } from '@/domain/coordinates';
import type { PickupMode, RideRequest } from '@/domain/rides';

import { originOf } from '../live/figures';
import { finiteLatLng, shortAddress } from '../places';
import { meetingPointOf } from '../rideFacts';
import { type NO_CHOICES, NO_DESTINATION, type PlanState } from './state';

/** What a plan takes over from a ride: whoever has to ask again asks for the same. */

const ON_THE_SPOT_METERS = 25;

/** Whether the plan's pickup was chosen on the map for another trip: nobody is fetched there for this one. */
export function losesPickup(ride: RideRequest, { originIsPinned, origin }: PlanState): boolean {
  const start = originOf(ride);
  return originIsPinned && !(start && metersBetween(start, origin) <= ON_THE_SPOT_METERS);
}

/** `isOwn` says that the ride came of this plan. */
export function takenOver(ride: RideRequest, plan: PlanState, isOwn: boolean): Partial<PlanState> {
  const mode = ride.pickupMode || ride.pickupExperience?.mode || pickupModeByPlace(ride);
  return {
    pickupQuestionIsOpen: false,
    termsAreAsked: false,
    // The map of a ride that is still searched shows the line and the driver of the plan's price.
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
  // Who gets off on the way has no destination, and least of all that of an earlier plan.
  if (!point) return params.quickFlexible ? {} : { ...NO_DESTINATION, query: '' };
  const label = shortAddress(ride.destinationLabel, 'Tu destino');
  const isSame = known?.latitude === point.latitude && known.longitude === point.longitude;
  return {
    query: label,
    ...(!isSame && { destination: { ...point, label, address: label }, route: null }),
  };
}

/** All that is chosen for a ride but the way to pay, which not every ride names. */
const wishesOf = (ride: RideRequest): Wishes => ({
  arrivalMode: ride.arrivalMode === 'DIRECT_DESTINATION' ? 'DIRECT' : 'CORRIDOR',
  rideType: ride.exclusiveRide ? 'PRIVATE' : 'SHARED',
  comfort: ride.comfortPreference || 'ANY',
  partySize: Math.min(4, Math.max(1, ride.riderCount || ride.partySize || 1)),
});

type Wishes = Omit<Pick<PlanState, keyof typeof NO_CHOICES>, 'paymentMethod' | 'paymentIsChosen'>;

/** For a record without a mode: a passenger who is met where they stand is fetched there. */
function pickupModeByPlace(ride: RideRequest): PickupMode | undefined {
  const [origin, meeting] = [originOf(ride), meetingPointOf(ride)];
  if (!origin || !meeting) return undefined;
  return metersBetween(origin, meeting) > ON_THE_SPOT_METERS ? 'WALK_TO_PICKUP' : 'AUTO_DETOUR';
}
