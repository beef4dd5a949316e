import { type Coordinates, plainDecimal } from '@/domain/coordinates';
import type { SavedPlace } from '@/domain/passengers';
import type { PickupMode } from '@/domain/rides';
import type { PaymentMethod } from '@/domain/tripPayment';
import type { Comfort } from '@/domain/values';
import { pointParam, type RouteParam, textParam } from '@/passenger/kit/routeParams';
import type { RecentPlace } from '@/passenger/trayectos/places/ridePlaces';

import { rememberedRidePayment } from '../payment/paymentMethods';
import { finiteLatLng } from '../places';

export interface HandedPlace {
  point: Coordinates;
  label: string;
}

/** What other screens pass to the planner. Missing texts are "", and missing places are null. */
export interface PlannerParams {
  /** The address of a saved place or an earlier destination. */
  q: string;
  /** The place itself. Without it, the passenger searches for the address. */
  qPlace: HandedPlace | null;
  /**
   * Each new value starts a new plan: for the vehicle that is passed with it or, without one, an
   * empty plan.
   */
  quickNonce: string;
  quickUnitId: string;
  quickJourneyId: string;
  quickTargetZoneId: string;
  /**
   * A free drop-off: the passenger may get off anywhere along the trayecto, and tells the driver
   * where once they are aboard.
   */
  quickFlexible: boolean;
  quickSeats: number;
  quickComfort: Comfort | null;
  quickArrivalMode: 'DIRECT' | 'CORRIDOR';
  quickDriverName: string;
  quickUnitCode: string;
  demoUnitId: string;
  demoFlexible: boolean;
  demoRunId: string;
  /**
   * A private ride or a pickup at the door. The automatic request passes these to the planner,
   * because they need a destination.
   */
  custom: {
    nonce: string;
    isPrivate: boolean;
    seats: number;
    pickup: PickupMode;
    comfort: Comfort | 'ANY';
    payment: PaymentMethod | null;
  };
  mapOrigin: HandedPlace | null;
  mapDestination: HandedPlace | null;
  /**
   * Which of these two places was chosen on the map, and when. The other one is only passed back
   * unchanged.
   */
  mapPicked: string;
}

/** From 1 to 4. Anything that isn't a number counts as 1. */
export function seatsOf(value: RouteParam): number {
  const seats = Math.trunc(Number(textParam(value)));
  return Number.isFinite(seats) ? Math.min(4, Math.max(1, seats)) : 1;
}

export const comfortOf = (value: RouteParam): Comfort | null => {
  const comfort = textParam(value);
  return comfort === 'AIR' || comfort === 'NO_AIR' ? comfort : null;
};

export function readPlannerParams(raw: Record<string, RouteParam>): PlannerParams {
  const text = (name: string) => textParam(raw[name]);
  const place = (name: string) => {
    const point = pointParam(raw[`${name}Lat`], raw[`${name}Lng`]);
    return point && { point, label: text(`${name}Label`) };
  };
  const quickUnitId = text('quickUnitId');
  const demoUnitId = text('demoUnitId');
  return {
    q: text('q'),
    qPlace: place('q'),
    quickNonce: text('quickNonce'),
    quickUnitId,
    quickJourneyId: text('quickJourneyId'),
    quickTargetZoneId: text('quickTargetZoneId'),
    quickFlexible: quickUnitId !== '' && text('quickFlexible') === '1',
    quickSeats: seatsOf(raw.quickSeats),
    quickComfort: comfortOf(raw.quickComfort),
    quickArrivalMode: text('quickArrivalMode') === 'DIRECT' ? 'DIRECT' : 'CORRIDOR',
    quickDriverName: text('quickDriverName'),
    quickUnitCode: text('quickUnitCode'),
    demoUnitId,
    demoFlexible: demoUnitId !== '' && text('demoFlexible') === '1',
    demoRunId: text('demoRunId'),
    custom: {
      nonce: text('customPickupNonce'),
      isPrivate: text('customPickupRideMode') === 'PRIVATE',
      seats: seatsOf(raw.customPickupSeats),
      pickup: text('customPickupMode') === 'WALK_TO_PICKUP' ? 'WALK_TO_PICKUP' : 'AUTO_DETOUR',
      comfort: comfortOf(raw.customPickupComfort) ?? 'ANY',
      payment: rememberedRidePayment(text('customPickupPayment')),
    },
    mapOrigin: place('originMap'),
    mapDestination: place('destinationMap'),
    mapPicked: text('mapPicked'),
  };
}

const emptied = (...names: string[]) => Object.fromEntries(names.map((name) => [name, '']));

export const NO_ADDRESS = emptied('q', 'qLat', 'qLng', 'qLabel');

/**
 * Clears what other screens have passed. Otherwise, the next visit to the planner would start with
 * it again.
 */
export const NOTHING_HANDED = {
  planner: '1',
  ...NO_ADDRESS,
  ...emptied('demoRunId', 'quickComfort', 'quickUnitId', 'quickJourneyId', 'quickTargetZoneId'),
  ...emptied('quickFlexible', 'demoUnitId', 'demoFlexible', 'quickNonce'),
  ...emptied('mapPicked', 'originMapLat', 'originMapLng', 'originMapLabel'),
  ...emptied('destinationMapLat', 'destinationMapLng', 'destinationMapLabel'),
};

/** Parameters that start an empty plan. */
export const newTrip = () => ({ ...NOTHING_HANDED, quickNonce: String(Date.now()) });

export const NO_CUSTOM_PICKUP = emptied(
  'customPickupNonce',
  'customPickupComfort',
  'customPickupPayment',
  'customPickupRideMode',
  'customPickupSeats',
  'customPickupMode',
);

/** Parameters for a trip to a saved place or an earlier destination. */
export function tripTo(place: SavedPlace | RecentPlace) {
  const point = finiteLatLng(place.lat, place.lng);
  return {
    q: place.address,
    ...(point && {
      qLat: plainDecimal(point.latitude),
      qLng: plainDecimal(point.longitude),
      qLabel: 'label' in place ? place.label : place.address,
    }),
  };
}
