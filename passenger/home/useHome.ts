import { useIsFocused } from 'expo-router';
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';

import { ageOf } from '@/core/tools/ageOf';
import { useServiceClock } from '@/core/tools/useServiceClock';
import { placeOf } from '@/domain/coordinates';
import { isExact } from '@/passenger/maps/deviceLocation';

import { FIRST_CHOICES, type HomeChoices } from './state/choices';
import { accessRegion, wayRegion } from './state/framing';
import { directionToShow, homeState } from './state/homeState';
import { hasLeft, isFreshLocation, regionFor } from './state/passengerPlace';
import { useFraming } from './useFraming';
import { useHomeAnswers } from './useHomeAnswers';
import { useHomeCamera } from './useHomeCamera';
import { LIVE_MS } from './useLongSilence';
import { usePassengerPlace } from './usePassengerPlace';

const CLOCK_MS = 5000;

export type Home = ReturnType<typeof useHome>;

/** The home's state, and what the passenger can do with it. */
export function useHome() {
  const isActive = useIsFocused();
  const camera = useHomeCamera();
  const { place, isLocating, refreshLocation, findAgain } = usePassengerPlace(camera.goAlong);
  const { location, position, queryPoint } = place;
  const [choices, setChoices] = useState(FIRST_CHOICES);
  const [error, setError] = useState('');
  const isLocated = isFreshLocation(location);
  const asked = useHomeAnswers({ position, queryPoint, isLocated, choices });
  const now = useServiceClock(CLOCK_MS, isActive);

  const { demo, ride, flows, approach } = asked;
  // After a long pause or a drive through town, the last answer is outdated, too, until a new one
  // arrives.
  const isApproachFormer =
    approach.isPlaceholderData || ageOf(approach.dataUpdatedAt) > LIVE_MS || hasLeft(place);
  const state = useMemo(
    () =>
      homeState({
        now,
        isActive,
        location,
        position,
        choices,
        answers: {
          flows: flows.data,
          approach: approach.data,
          isApproachFormer,
          ride: ride.data,
          isRideKnown: ride.isSuccess,
          demo,
        },
      }),
    [
      now,
      isActive,
      location,
      position,
      choices,
      flows.data,
      approach.data,
      isApproachFormer,
      ride.data,
      ride.isSuccess,
      demo,
    ],
  );
  const { shown, units, arrivals, next, visibleUnits } = state;
  useFraming(state, isLocating, camera);
  const latest = useRef(state);
  latest.current = state;

  const choose = useCallback((changes: Partial<HomeChoices>) => {
    setError('');
    const chosenAt = changes.direction && (changes.chosenAt ?? latest.current.position);
    setChoices((before) => ({
      ...before,
      ...changes,
      ...(chosenAt && { chosenAt, chosenSince: latest.current.now, hasTurned: false }),
    }));
  }, []);
  const { show, makeRoom, follow, keep, accompany } = camera;
  const clearSelection = useCallback(() => {
    // The map stays at the vehicle, but only until the next time that the passenger is found.
    if (latest.current.choices.unitId !== undefined) follow();
    choose({ unitId: undefined });
  }, [choose, follow]);
  const followPassenger = useCallback(() => {
    const { location: known, position: last } = latest.current;
    follow(known.status === 'ready' ? last : undefined);
  }, [follow]);
  /** Goes back to the home, which shows the passenger again. */
  const closeMap = useCallback(() => {
    keep();
    followPassenger();
    choose({ isMapExpanded: false, isPanelOpen: undefined, unitId: undefined, quick: undefined });
  }, [keep, followPassenger, choose]);
  // The expanded map is above all screens, so it would cover the one that a notification opens.
  useEffect(() => {
    if (!isActive && latest.current.choices.isMapExpanded) closeMap();
  }, [isActive, closeMap]);
  const selectUnit = useCallback(
    (id: string) => {
      const unit = latest.current.units.find((each) => each.id === id);
      if (!unit) return;
      const direction = directionToShow(latest.current, unit);
      choose({ unitId: id, ...(direction && { direction }) });
      show(regionFor(placeOf(unit)));
    },
    [choose, show],
  );

  const nextUnit = units.find(({ id }) => id === next?.id);
  useEffect(() => {
    if (nextUnit) makeRoom(position, placeOf(nextUnit));
  }, [makeRoom, position, nextUnit]);

  // A vehicle that has disappeared can't stay chosen, unless a seat in it is being requested.
  const isChosenGone =
    choices.unitId !== undefined &&
    !choices.quick &&
    !visibleUnits.some(({ id }) => id === choices.unitId);
  if (isChosenGone) setChoices({ ...choices, unitId: undefined });
  const { unitId } = choices;
  const chosenBefore = useRef(unitId);
  useEffect(() => {
    const before = chosenBefore.current;
    chosenBefore.current = unitId;
    const isThere = latest.current.visibleUnits.some(({ id }) => id === before);
    if (before !== undefined && unitId === undefined && !isThere) followPassenger();
  }, [unitId, followPassenger]);

  // The ride has taken the passenger away from the vehicle that they chose before it.
  const isRiding = state.ride !== undefined;
  const wasRiding = useRef(isRiding);
  useEffect(() => {
    if (wasRiding.current && !isRiding) {
      choose({ unitId: undefined, quick: undefined });
      followPassenger();
      findAgain();
    }
    wasRiding.current = isRiding;
  }, [isRiding, choose, followPassenger, findAgain]);

  const isPlaced = isActive && isLocated && isExact(location);
  useEffect(() => accompany(isPlaced ? position : null), [isPlaced, position, accompany]);
  useEffect(() => () => accompany(null), [accompany]);

  if (state.hasLeftLine) setChoices({ ...choices, direction: undefined });
  else if (state.onward) {
    setChoices({
      ...choices,
      direction: state.onward,
      chosenAt: position,
      chosenSince: now,
      hasTurned: true,
    });
  }

  // Drop the chosen vehicle when a trial run starts, changes or ends, since other vehicles are
  // shown then.
  const runId = demo?.session.runId;
  const [shownRunId, setShownRunId] = useState(runId);
  if (runId !== shownRunId) {
    setShownRunId(runId);
    choose({ unitId: undefined, quick: undefined });
  }

  return {
    ...state,
    asked,
    isLocating,
    choose,
    camera,
    /** Why the last request for a seat couldn't go on. */
    error,
    setError,
    clearSelection,
    selectUnit,

    locate() {
      clearSelection();
      camera.follow(position);
      refreshLocation();
    },

    /** Shows the passenger again, without asking the phone for a new position. */
    center() {
      clearSelection();
      camera.follow(position);
    },

    openMap() {
      camera.keep();
      choose({ isMapExpanded: true });
    },
    closeMap,
    /** Goes back from the request for a seat to the expanded map. */
    leaveQuick: () => choose({ quick: undefined }),

    /** Chooses a vehicle as a tap on the map does. If the filters hide it, they are widened. */
    selectOnTimeline(id: string) {
      const isHidden = !visibleUnits.some((unit) => unit.id === id);
      const fits = arrivals.find((row) => row.id === id)?.comfort === choices.comfort;
      if (isHidden && choices.isMapExpanded) {
        choose({ sense: 'BOTH', comfort: fits ? choices.comfort : 'ANY' });
      }
      selectUnit(id);
    },

    /** Shows the walk to the trayecto as soon as it is known. */
    showAccess() {
      choose({ unitId: undefined, quick: undefined, isMapExpanded: true, isPanelOpen: false });
      const region = accessRegion(state);
      camera.showAccess(
        region,
        location.status === 'ready' ? regionFor(position) : wayRegion(state),
      );
      if (!region) asked.refreshAvailability();
    },

    /** Shows the whole line of a trial run. */
    showDemoRoute() {
      const region = wayRegion(state);
      if (!region) return;
      clearSelection();
      show(region);
    },

    /** Shows the next direction of the trayecto. */
    changeDirection() {
      const { directions, route, direction } = shown;
      const index = directions.findIndex(({ id }) => id === direction?.id);
      const following = directions[(index + 1) % directions.length];
      if (directions.length < 2 || !route || !following) return;
      if (demo && shown.isDemoRoute) {
        camera.awaitAccess();
        choose({ demoDirection: { runId: demo.session.runId, direction: following.direction } });
      } else if (following.targetZoneId) {
        choose({ direction: { routeId: route.id, targetZoneId: following.targetZoneId } });
      }
    },
  };
}
