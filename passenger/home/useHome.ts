import { useIsFocused } from 'expo-router';
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';

import { serviceNow } from '@/core/api/serviceTime';
import type { Region } from '@/device/map/types';
import type { Coordinates } from '@/passenger/maps/coordinates';
import { regionForPath } from '@/passenger/maps/mapRegions';

import { homeState, type HomeChoices } from './state/homeState';
import { isFreshLocation, regionFor, UNKNOWN_PLACE } from './state/passengerPlace';
import { useHomeAnswers } from './useHomeAnswers';
import { usePassengerPlace } from './usePassengerPlace';

const CLOCK_MS = 5000;
const FIRST_CHOICES: HomeChoices = { sense: 'BOTH', comfort: 'ANY' };

export type Home = ReturnType<typeof useHome>;

/** The home's state, and what the passenger can do with it. */
export function useHome() {
  const isActive = useIsFocused();
  const camera = useHomeCamera();
  const { place, isLocating, refreshLocation } = usePassengerPlace(camera.goAlong);
  const { location, position, queryPoint } = place;
  const [choices, setChoices] = useState(FIRST_CHOICES);
  const asked = useHomeAnswers(queryPoint, isFreshLocation(location), choices);
  const now = useClock(isActive);

  const { ride, flows, approach } = asked;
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
          isApproachFormer: approach.isPlaceholderData,
          ride: ride.data,
          isRideKnown: ride.isSuccess,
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
      approach.isPlaceholderData,
      ride.data,
      ride.isSuccess,
    ],
  );

  const { shown } = state;
  const latest = useRef(state);
  latest.current = state;
  const clearSelection = useCallback(
    () => setChoices((before) => ({ ...before, unitId: undefined })),
    [],
  );
  const { show } = camera;
  const selectUnit = useCallback(
    (id: string) => {
      const unit = latest.current.units.find((each) => each.id === id);
      if (!unit) return;
      setChoices((before) => ({ ...before, unitId: id }));
      show(regionFor({ latitude: unit.lat, longitude: unit.lng }));
    },
    [show],
  );

  const { next, position: passenger, units } = state;
  const nextUnit = units.find(({ id }) => id === next?.id);
  const { makeRoom } = camera;
  useEffect(() => {
    if (nextUnit) makeRoom(passenger, { latitude: nextUnit.lat, longitude: nextUnit.lng });
  }, [makeRoom, passenger, nextUnit]);

  // A vehicle that has gone can't stay chosen.
  const isChosenGone =
    choices.unitId !== undefined && !state.visibleUnits.some(({ id }) => id === choices.unitId);
  if (isChosenGone) clearSelection();

  return {
    ...state,
    asked,
    isActive,
    isLocating,
    choices,
    setChoices,
    camera,
    clearSelection,
    selectUnit,

    locate() {
      clearSelection();
      camera.follow(position);
      void refreshLocation();
    },

    /** Shows the way to the corridor. */
    showAccess() {
      const { access, walkingLine } = shown;
      clearSelection();
      if (!access) return;
      const end = { latitude: access.point.lat, longitude: access.point.lng };
      camera.show(regionForPath([...walkingLine, position, end]));
    },

    /** The next one of the route's directions. */
    changeDirection() {
      const { directions, route, direction } = shown;
      const index = directions.findIndex(({ id }) => id === direction?.id);
      const following = directions[(index + 1) % directions.length];
      if (directions.length < 2 || !route || !following) return;
      const { targetZoneId } = following;
      setChoices((before) => ({ ...before, direction: { routeId: route.id, targetZoneId } }));
    },
  };
}

/** What the map is told to show. It keeps to the passenger until somebody looks elsewhere. */
function useHomeCamera() {
  const [command, setCommand] = useState<Region>(() => regionFor(UNKNOWN_PLACE.position));
  const [moves] = useState(() => {
    let isFollowing = true;
    let hasMadeRoom = false;
    const goAlong = (position: Coordinates) => {
      if (isFollowing) setCommand(regionFor(position));
    };
    return {
      goAlong,
      /** Who opens the home sees at once who is coming, however far away. */
      makeRoom(position: Coordinates, vehicle: Coordinates) {
        if (!isFollowing || hasMadeRoom) return;
        hasMadeRoom = true;
        setCommand(regionForPath([position, vehicle]));
      },
      follow(position: Coordinates) {
        isFollowing = true;
        goAlong(position);
      },
      show(region: Region) {
        isFollowing = false;
        setCommand(region);
      },
    };
  });
  return { command, ...moves };
}

/** The service's time, read anew while the home shows: vehicles grow old also without an answer. */
function useClock(isRunning: boolean): number {
  const [now, setNow] = useState(serviceNow);
  useEffect(() => {
    if (!isRunning) return undefined;
    const read = () => setNow(serviceNow());
    const first = setTimeout(read);
    const timer = setInterval(read, CLOCK_MS);
    return () => {
      clearTimeout(first);
      clearInterval(timer);
    };
  }, [isRunning]);
  return now;
}
