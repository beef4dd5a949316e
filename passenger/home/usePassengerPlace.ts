import { useIsFocused } from 'expo-router';
import { useCallback, useEffect, useRef, useState } from 'react';

import { ageOf } from '@/core/tools/ageOf';
import { createNewest } from '@/core/tools/newest';
import { appState } from '@/device/app-state';
import type { Coordinates } from '@/domain/coordinates';
import {
  getLocationResult,
  type LocationResult,
  watchHomeLocation,
} from '@/passenger/maps/deviceLocation';
import { tellWhatIsMissing } from '@/passenger/maps/missingLocation';

import {
  afterFix,
  afterLook,
  afterPause,
  afterSearch,
  askedHere,
  asksAgainIn,
  isFreshLocation,
  OLD_MS,
  type PassengerPlace,
  UNKNOWN_PLACE,
} from './state/passengerPlace';

/** Whether the position is missing because the passenger has to allow it or switch it on. */
const isMissing = ({ status }: LocationResult) => status === 'denied' || status === 'disabled';

/** Finds the passenger when the home opens, and follows them while it is in front. */
export function usePassengerPlace(onFound: (position: Coordinates) => void) {
  const [place, setPlace] = useState(UNKNOWN_PLACE);
  const latest = useRef(place);
  const [isLocating, setIsLocating] = useState(true);
  const [searches] = useState(createNewest);
  const isFocused = useIsFocused();
  const { status } = place.location;
  const isFresh = isFreshLocation(place.location);

  const take = useCallback((next: PassengerPlace) => {
    latest.current = next;
    setPlace(next);
  }, []);

  const search = useCallback(
    async (isWanted = true) => {
      // The permission dialog sends the app to the background for a moment, and its return starts
      // another search. That one only joins, so that it doesn't replace the search that the
      // passenger is waiting for.
      const isNewest = isWanted ? searches.start() : searches.join();
      const { fixAt } = latest.current;
      const result = await getLocationResult({ isWanted });
      const hasFound = isFreshLocation(result);
      return () => {
        // The search may have failed although the watch has found the passenger.
        const isBeaten = latest.current.fixAt > fixAt && !hasFound && !isMissing(result);
        const next = isBeaten ? latest.current : afterSearch(latest.current, result);
        const isNews = next !== latest.current;
        take(next);
        if (!isNewest()) return null;
        setIsLocating(false);
        if (isNews && result.status === 'ready') onFound(next.position);
        return result;
      };
    },
    [searches, take, onFound],
  );

  /** A search that the passenger didn't ask for. It doesn't move the map. */
  const look = useCallback(async () => {
    const result = await getLocationResult({ isWanted: false });
    take(afterLook(latest.current, result));
  }, [take]);

  useEffect(() => {
    void search().then((show) => show());
  }, [search]);
  const findAgain = useCallback(() => void search(false).then((show) => show()), [search]);

  // While the app was away, the passenger may have gone elsewhere or switched off the position.
  useEffect(() => {
    let leftAt: number | null = null;
    return appState.subscribe((activity) => {
      if (activity === 'background') leftAt ??= Date.now();
      if (activity !== 'active' || leftAt === null) return;
      const before = latest.current;
      take(afterPause(before, ageOf(leftAt)));
      leftAt = null;
      if (latest.current !== before) setIsLocating(true);
      if (isFreshLocation(latest.current.location)) void look();
      else findAgain();
    });
  }, [findAgain, look, take]);

  // Keep watching after a failed search. The watch never asks for the permission. It finds a
  // passenger who has left a building, or who has allowed the position in the settings.
  const isFollowed = isFocused && (status === 'ready' || !isLocating);
  // A phone that stands still only reports its position when a watch starts. So start a new watch
  // when the position is old.
  useEffect(() => {
    if (!isFollowed) return undefined;
    let stop = () => {};
    function followWhileOpen() {
      stop();
      stop = appState.current() === 'active' ? watchHomeLocation(receive) : () => {};
    }
    function receive(fix: Parameters<typeof afterFix>[1]) {
      const before = latest.current;
      const next = afterFix(before, fix);
      take(next);
      if (next !== before && !isFreshLocation(before.location)) onFound(next.position);
    }
    followWhileOpen();
    const unsubscribe = appState.subscribe(followWhileOpen);
    return () => {
      unsubscribe();
      stop();
    };
  }, [isFollowed, status, isFresh, take, onFound]);

  // The watch reports nothing once the position is switched off or inaccurate, so search again when
  // the last fix is old.
  useEffect(() => {
    if (!isFocused || isLocating) return undefined;
    function lookWhenOld() {
      const isOld = ageOf(latest.current.fixAt) >= OLD_MS;
      if (isOld && appState.current() === 'active') void look();
    }
    lookWhenOld();
    const timer = setInterval(lookWhenOld, OLD_MS);
    return () => clearInterval(timer);
  }, [isFocused, isLocating, look]);

  // A passenger who has come a long way and now stands still causes no further fix, so a timer
  // updates the place about which the service is asked.
  useEffect(() => {
    const wait = asksAgainIn(place);
    if (wait === null) return undefined;
    const timer = setTimeout(() => take(askedHere(latest.current)), wait);
    return () => clearTimeout(timer);
  }, [place, take]);

  function refreshLocation() {
    setIsLocating(true);
    void search().then((show) => tellWhatIsMissing(show()));
  }
  return { place, isLocating, refreshLocation, findAgain };
}
