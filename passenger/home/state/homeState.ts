import type { Coordinates } from '@/domain/coordinates';
import { besideMeters } from '@/domain/geometry';
import type { HomeAnswers } from '@/passenger/maps/answers';
import type { LocationResult } from '@/passenger/maps/deviceLocation';
import {
  demoUnits,
  freeSeats,
  type HomeArrival,
  homeArrivals,
  type HomeUnit,
  isDemoUnit,
  realUnits,
} from '@/passenger/maps/fleet';
import { normalizeActiveKeltoRequest } from '@/passenger/ride/activeRide';
import { hasMissedPickup } from '@/passenger/ride/rideFacts';
import { matchesDisplayedSense, matchesMapSense } from '@/passenger/trayectos/timeline/directions';
import { stillToCome, timelineMetrics } from '@/passenger/trayectos/timeline/timelineTexts';

import {
  type BoardingScene,
  demoReception,
  eligibleNow,
  matchesRequestedDirection,
  nextArrival,
} from './boarding';
import { FIRST_CHOICES, type HomeChoices } from './choices';
import { isFreshLocation } from './passengerPlace';
import { routeLines } from './routeLines';
import { type RouteChoices, shownRoute } from './shownRoute';
import { timelineVehicleOf, unavailableReason } from './unavailable';
import {
  boardingPlace,
  duringRide,
  hasLeftLine,
  isFarFromLine,
  minutesToAccess,
  onwardDirection,
  rideDirection,
} from './walk';

export interface HomeInputs {
  /** The service's time. */
  now: number;
  /** Whether the home is in front. */
  isActive: boolean;
  location: LocationResult;
  position: Coordinates;
  answers: HomeAnswers;
  choices: HomeChoices;
}

export type HomeState = ReturnType<typeof homeState>;

/**
 * Calculates everything that the home shows from the service's answers, the passenger's position
 * and choices, and the time.
 */
export function homeState({ now, isActive, location, position, answers, choices }: HomeInputs) {
  const { demo, isRideKnown } = answers;
  const isLocated = isFreshLocation(location);
  const ride = normalizeActiveKeltoRequest(answers.ride, now);
  const isOwnWay = isLocated && !ride && !demo && !answers.isApproachFormer;
  const isFromLine = isOwnWay && isFarFromLine(answers, position);
  // The trayecto of a chosen direction may be far away while another one is near.
  const isFar = isFromLine && !choices.direction;
  const near = isFar ? { ...answers, flows: null, approach: null } : answers;
  const asked = { ...choices, direction: rideDirection(ride) ?? choices.direction };
  const found = shownRoute(near, asked, isLocated);
  const shown = ride ? duringRide(ride, found, position) : found;
  const { route, direction, approachArrivals } = shown;

  const isDemoReceiving = demo !== undefined && isActive && isLocated && isRideKnown && !ride;
  const simulated = demo && isActive && !ride ? demoUnits(demo) : [];
  const units: HomeUnit[] = [
    ...(shown.isOnlyDemo ? [] : realUnits(near.flows, shown.flows)),
    ...simulated.map((unit) => ({
      ...unit,
      ...demoReception(unit, isLocated ? position : null, isDemoReceiving),
    })),
  ];
  const arrivals = homeArrivals(approachArrivals, units);

  const filters = choices.isMapExpanded ? choices : FIRST_CHOICES;
  const comfortOf = (unit: HomeUnit) =>
    unit.comfort || approachArrivals.find(({ id }) => id === unit.id)?.comfort;
  const visibleUnits = units.filter((unit) => {
    const isDemo = isDemoUnit(unit);
    const itsRoute = isDemo && demo?.session.scope === 'PUBLIC' ? demo.session.route : route;
    return (
      matchesMapSense(unit, itsRoute, filters.sense, isDemo) &&
      (filters.comfort === 'ANY' || comfortOf(unit) === filters.comfort)
    );
  });
  const visibleIds = new Set(visibleUnits.map(({ id }) => id));

  const rideUnitId = ride?.matchedJourney?.unit.id;
  const isFetched = ride?.status === 'MATCHED' && !hasMissedPickup(ride);
  const fetchingId = isFetched ? rideUnitId : undefined;
  const rows = approachArrivals.filter(({ id }) => visibleIds.has(id));
  // During a ride, only its own vehicle counts as the next one. Once the passenger is aboard, there
  // is none.
  const next = ride
    ? rows.find(
        ({ id, etaMinutes }) =>
          id === rideUnitId && ride.status === 'MATCHED' && etaMinutes !== null,
      )
    : nextArrival(rows, shown.nextUnitId, minutesToAccess(shown));
  const selectedId = choices.unitId ?? (ride ? rideUnitId : next?.id);
  const selectedUnit = units.find(({ id }) => id === selectedId);
  const selectedArrival = arrivals.find(({ id }) => id === selectedId);
  const scene: BoardingScene = { now, position, demo, shown };
  const isChosen = selectedUnit !== undefined && choices.unitId !== undefined;
  const boardsAt = boardingPlace(ride, position);
  const chosenPlace =
    isChosen && isLocated
      ? timelineVehicleOf({ ...scene, position: boardsAt }, selectedUnit)
      : undefined;
  const place = chosenPlace && selectedId === fetchingId ? stillToCome(chosenPlace) : chosenPlace;

  return {
    ...scene,
    isActive,
    isRideKnown,
    choices,
    location,
    isLocated,
    boardsAt,
    /**
     * Whether the passenger has left the trayecto whose direction they chose. The choice then no
     * longer counts.
     */
    hasLeftLine: isLocated && !ride && hasLeftLine(answers, choices, position, isFromLine, now),
    onward: ride ? undefined : onwardDirection(shown, choices, position),
    /** Whether Kelto doesn't serve the passenger's area yet. */
    isFar,
    ride,
    /** The vehicle that is coming to pick up the passenger. */
    fetchingId,
    units,
    arrivals,
    visibleUnits,
    /** The vehicles of the shown direction. */
    timelineUnits: units.filter((unit) =>
      matchesDisplayedSense(unit, route?.id ?? '', direction, isDemoUnit(unit)),
    ),
    next,
    selectedUnit,
    selectedArrival,
    /** The chosen vehicle, which the map follows. */
    followedUnit:
      isChosen && !choices.quick && visibleIds.has(selectedUnit.id) ? selectedUnit : undefined,
    metrics: place && timelineMetrics(place, selectedArrival && timelineArrival(selectedArrival)),
    unavailableReason:
      selectedUnit === undefined
        ? ''
        : unavailableReason(scene, selectedUnit, {
            isLocated,
            hasRide: ride !== undefined,
            hasPassed: (place?.signedMeters ?? 0) > besideMeters(selectedUnit.speed),
          }),
    canRequest:
      selectedUnit !== undefined &&
      Boolean(selectedUnit.journeyId && selectedUnit.targetZoneId) &&
      isLocated &&
      isRideKnown &&
      !ride &&
      eligibleNow(scene, selectedUnit),
    lines: routeLines(shown, asked, demo),
    summary: summaryOf(visibleUnits, demo),
  };
}

/**
 * The direction to show once this vehicle is chosen: its own, if it runs the shown trayecto in
 * another direction. Undefined if nothing changes, as for every simulated vehicle.
 */
export function directionToShow(
  home: HomeState,
  unit: HomeUnit,
): RouteChoices['direction'] | undefined {
  const { ride, choices, shown } = home;
  const { routeId, targetZoneId, direction } = unit;
  if (ride || choices.quick || isDemoUnit(unit) || !routeId || routeId !== shown.route?.id) {
    return undefined;
  }
  const isPublished = shown.directions.some(
    (each) => each.targetZoneId === targetZoneId && (!direction || each.direction === direction),
  );
  const isOther = isPublished && !matchesRequestedDirection(home, unit);
  return isOther ? { routeId, targetZoneId } : undefined;
}

const timelineArrival = (row: HomeArrival) => ({
  ...row,
  roadDistanceMeters: row.roadDistanceMeters ?? NaN,
});

function summaryOf(visible: readonly HomeUnit[], demo: HomeAnswers['demo']): string {
  const seatsOf = (units: readonly HomeUnit[]) =>
    units.reduce((sum, unit) => sum + freeSeats(unit), 0);
  if (demo?.session.scope === 'PUBLIC') {
    const real = visible.filter((unit) => !isDemoUnit(unit));
    const simulated = visible.length - real.length;
    const text = `${real.length} reales · ${seatsOf(real)} puestos reales`;
    return simulated > 0 ? `${text} · ${simulated} DEMO` : text;
  }
  const isLive = !demo || demo.session.presentation;
  const vehicles = visible.length === 1 ? '1 unidad' : `${visible.length} unidades`;
  return `${vehicles} · ${seatsOf(visible)} puestos · ${isLive ? 'en vivo' : 'DEMO'}`;
}
