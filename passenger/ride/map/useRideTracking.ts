import { useIsFocused } from 'expo-router';
import { useEffect, useMemo, useRef, useState } from 'react';

import { useSame } from '@/core/tools/useSame';
import { useServiceClock } from '@/core/tools/useServiceClock';
import type { Region } from '@/device/map/types';
import { type Coordinates, metersBetween, placeOf } from '@/domain/coordinates';
import type { Ms, Polyline } from '@/domain/values';
import { regionForPath } from '@/passenger/maps/mapRegions';
import { decodeRoutePolyline } from '@/passenger/maps/routePolylines';
import { projectOnDirectedPath } from '@/passenger/trayectos/timeline/directedPaths';

import { PICKUP_ARRIVAL_METERS } from '../walk/navigation';
import { arrivalTimerLabel } from './arrivalTimer';
import { freshFix } from './liveUnits';
import { type LiveVehiclesSource, useLiveVehicles } from './useLiveVehicles';
import { sixDigitColor } from './waitingTrack';

export interface RideTrackingSource extends LiveVehiclesSource {
  /** Where the passenger asked to be picked up. */
  origin: Coordinates;
  /** The meeting point. */
  pickup?: Coordinates | null;
  /** Where the passenger is now, or null if nobody knows. Without it, they are at `origin`. */
  passengerPoint?: Coordinates | null;
  /** Where the passenger gets off. */
  stopPoint?: Coordinates | null;
  corridorPolyline?: Polyline;
  officialColor?: string;
  etaMinutes?: number;
  /** When the vehicle should reach the pickup, and when that was estimated. */
  arrivalDeadline?: Ms;
  arrivalSampledAt?: Ms;
  /** Whether the driver is waiting at the pickup. */
  pickupArrived?: boolean;
}

const SAME_PLACE_DEGREES = 0.00015;
const STOP_WITHIN_METERS = 120;

const isApart = (a: Coordinates, b: Coordinates) =>
  Math.abs(a.latitude - b.latitude) > SAME_PLACE_DEGREES ||
  Math.abs(a.longitude - b.longitude) > SAME_PLACE_DEGREES;

/** What the live map shows of a ride, and where its camera looks. */
export function useRideTracking(source: RideTrackingSource) {
  const { corridorPolyline, etaMinutes, aboard = false, pickupArrived = false } = source;
  const now = useServiceClock(1000, useIsFocused());
  const origin = useSame(source.origin);
  const pickup = useSame(source.pickup ?? source.origin);
  const { passengerPoint = source.origin } = source;
  const passenger = useSame(passengerPoint ?? undefined);
  const stop = useSame(source.stopPoint ?? undefined);

  const live = useLiveVehicles(source, pickup, now);
  const { assigned, units, priority, priorityId, track, ownRoute } = live;
  const mapUnits = useMemo(
    () => (assigned ? units.filter(({ id }) => id === assigned.id) : units),
    [assigned, units],
  );

  const corridor = useMemo(
    () => decodeRoutePolyline(corridorPolyline || ownRoute?.polyline),
    [corridorPolyline, ownRoute?.polyline],
  );
  const isTrackShown = (!assigned || corridor.length < 2) && track && track.path.length > 0;
  const line = isTrackShown ? track.path : corridor;

  const stopMeters = useMemo(() => {
    if (!aboard || !stop || !track) return undefined;
    const place = projectOnDirectedPath(stop, line);
    if (!place || place.distance > STOP_WITHIN_METERS) return undefined;
    return place.offset - track.group.beforeMeters;
  }, [aboard, stop, track, line]);

  const isFresh = priority !== undefined && freshFix(priority, now);
  const arrival =
    assigned && !aboard
      ? arrivalTimerLabel({
          now,
          deadline: source.arrivalDeadline,
          sampledAt: source.arrivalSampledAt,
          fresh: isFresh,
          arrived: pickupArrived,
          demoMinutes: live.isSimulated ? etaMinutes : undefined,
        })
      : '';

  /** Whether the passenger isn't at the pickup, as far as anybody knows. */
  const isAway = !passenger || metersBetween(passenger, pickup) > PICKUP_ARRIVAL_METERS;

  const [choice, setChoice] = useState({ priorityId, selectedId: '' });
  // Clear the selection when the ride gets another vehicle.
  if (choice.priorityId !== priorityId) setChoice({ priorityId, selectedId: '' });
  const selected = units.find(({ id }) => id === choice.selectedId);
  const [isFollowing, setIsFollowing] = useState(true);
  const [region] = useState(() =>
    regionForPath([origin, pickup, ...mapUnits.map(placeOf)], pickup),
  );
  const [command, setCommand] = useState<Region | null>(null);

  function frame() {
    const vehicles = priority ? [priority] : units;
    const places = [passenger, pickup, stop, ...vehicles.map(placeOf)].filter(
      (place) => place !== undefined,
    );
    setCommand(regionForPath(places, pickup));
  }
  const isFramed = useRef(false);
  const isComplete = units.length > 0 && (!priorityId || priority !== undefined);
  useEffect(() => {
    if (isFramed.current || !isComplete) return;
    isFramed.current = true;
    frame();
  });

  const [actions] = useState(() => ({
    select(id: string) {
      setChoice((last) => ({ ...last, selectedId: id }));
      setIsFollowing(true);
    },
    letGo: () => setIsFollowing(false),
  }));

  return {
    ...live,
    mapUnits,
    line,
    lineColor:
      sixDigitColor(source.officialColor) ?? track?.color ?? sixDigitColor(ownRoute?.color),
    stopMeters,
    isFresh,
    arrival,
    passenger,
    pickup,
    stop,
    hasOwnPickup: source.pickup ? isApart(pickup, origin) || isAway : false,
    selected,
    followed: isFollowing ? (aboard ? priority : selected) : undefined,
    region,
    command,
    ...actions,
    /**
     * Selects a vehicle that was tapped on the timeline. The camera moves to where the vehicle and
     * the pickup are both visible.
     */
    show(id: string) {
      actions.select(id);
      const unit = units.find((each) => each.id === id);
      if (unit) setCommand(regionForPath([pickup, placeOf(unit)], pickup));
    },
    recentre() {
      setIsFollowing(true);
      frame();
    },
  };
}
