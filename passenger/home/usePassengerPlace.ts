import { useIsFocused } from 'expo-router';
import { useCallback, useEffect, useState } from 'react';

import { createNewest } from '@/core/tools/newest';
import { appState } from '@/device/app-state';
import type { Coordinates } from '@/passenger/maps/coordinates';
import { getLocationResult, watchHomeLocation } from '@/passenger/maps/deviceLocation';

import { afterFix, afterSearch, UNKNOWN_PLACE } from './state/passengerPlace';

/** Finds the passenger when the home opens, and follows them while it shows. */
export function usePassengerPlace(onFound: (position: Coordinates) => void) {
  const [place, setPlace] = useState(UNKNOWN_PLACE);
  const [isLocating, setIsLocating] = useState(true);
  const [searches] = useState(createNewest);
  const isFocused = useIsFocused();
  const { status } = place.location;

  const search = useCallback(async () => {
    const isNewest = searches.start();
    const result = await getLocationResult();
    return () => {
      setPlace((before) => afterSearch(before, result));
      if (!isNewest()) return;
      setIsLocating(false);
      if (result.status === 'ready') onFound(result.coords);
    };
  }, [searches, onFound]);

  useEffect(() => {
    void search().then((show) => show());
  }, [search]);

  useEffect(() => {
    if (!isFocused || status !== 'ready') return undefined;
    let stop = () => {};
    function followWhileOpen() {
      stop();
      const isOpen = appState.current() === 'active';
      stop = isOpen
        ? watchHomeLocation((fix) => setPlace((before) => afterFix(before, fix)))
        : () => {};
    }
    followWhileOpen();
    const unsubscribe = appState.subscribe(followWhileOpen);
    return () => {
      unsubscribe();
      stop();
    };
  }, [isFocused, status]);

  function refreshLocation() {
    setIsLocating(true);
    void search().then((show) => show());
  }
  return { place, isLocating, refreshLocation };
}
