import { useEffect, useState } from 'react';
import { useStore } from 'zustand';

import { useAuth } from '@/core/session/AuthProvider';

import type { WatchControl } from './bubble/MapVehicleBubble';
import { createArrivalWatch } from './news/arrivalWatch';
import { createPhaseNotices } from './news/phaseNotices';
import { useAutomaticSearch } from './news/useAutomaticSearch';
import { useNextAlert } from './news/useNextAlert';
import { watched, watchZone } from './news/watchRules';
import { availabilityLine } from './state/availability';
import { useHome } from './useHome';
import { useLongSilence } from './useLongSilence';

export type HomeOnScreen = ReturnType<typeof useHomeScreen>;

/**
 * The home together with the bell, the alert and the automatic search, which all watch for
 * vehicles.
 */
export function useHomeScreen() {
  const { user } = useAuth();
  const userId = user?.id ?? '';
  const home = useHome();
  const { choices, selectedUnit, ride, isActive } = home;

  const [arrivalWatch] = useState(createArrivalWatch);
  const { watch, message } = useStore(arrivalWatch.store);
  useEffect(() => arrivalWatch.look(home, userId));

  const [phases] = useState(createPhaseNotices);
  const { notice } = useStore(phases.store);
  const { isMapExpanded } = choices;
  useEffect(
    () => phases.look(ride, isActive, isMapExpanded),
    [phases, ride, isActive, isMapExpanded],
  );
  useEffect(() => phases.hide, [phases]);
  useEffect(() => phases.start(), [phases]);

  const alert = useNextAlert(home, userId);
  const search = useAutomaticSearch(home, userId, alert);

  const watchedNow = watch && watched(home, watch);
  const isWatching =
    watch !== null &&
    selectedUnit?.id === watch.unitId &&
    watchZone(home, selectedUnit) === watch.targetZoneId;
  const bell: WatchControl = {
    isOn: isWatching,
    isPossible:
      Boolean(selectedUnit?.journeyId && watchZone(home, selectedUnit)) &&
      home.isLocated &&
      home.isRideKnown &&
      userId !== '' &&
      !ride,
    isForNextRound: !home.canRequest,
    message: isWatching ? message : '',
    onToggle: () => (isWatching ? arrivalWatch.clear() : arrivalWatch.start(home, userId)),
  };

  const { flows, approach } = home.asked;
  const fleet = useLongSilence(flows, 10_000);
  const { isOutdated: isArrivalOld } = useLongSilence(approach, 25_000);
  const isOutdated = fleet.isOutdated || (isArrivalOld && home.next !== undefined);
  return {
    ...home,
    isOutdated,
    bell,
    watch: watchedNow && { ...watchedNow, hasTold: watch?.lastThreshold !== undefined },
    clearWatch: arrivalWatch.clear,
    phase: notice,
    hidePhase: phases.hide,
    alert,
    search,
    availability: availabilityLine(home, {
      searchMessage: search.message,
      search: search.active ? (search.isFound ? 'found' : 'searching') : undefined,
      alert: alert.active
        ? { text: alert.text, isDone: Boolean(alert.found || alert.interest?.notified) }
        : undefined,
      watch: watchedNow
        ? {
            code: watchedNow.unit?.code || 'KELTO',
            minutes: watchedNow.minutes,
          }
        : undefined,
      isAsking: (flows.isFetching || flows.isPaused) && (!flows.data || fleet.isOld),
      hasFailed: fleet.hasFailed,
      isOutdated,
      isFiltered: choices.isMapExpanded && choices.comfort !== 'ANY',
    }),
  };
}
