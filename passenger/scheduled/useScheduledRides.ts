import { useQueryClient } from '@tanstack/react-query';
import {
  useFocusEffect,
  useIsFocused,
  useLocalSearchParams,
  useNavigation,
  useRouter,
} from 'expo-router';
import { useCallback, useEffect, useEffectEvent, useRef, useState } from 'react';

import { insist } from '@/core/api/insist';
import { serviceNow } from '@/core/api/serviceTime';
import { passengerKeys } from '@/core/data/keys';
import { useAuth } from '@/core/session/AuthProvider';
import { acceptedTermsAfter } from '@/core/session/terms';
import { objectRows } from '@/core/tools/rows';
import { useActionWithRefresh } from '@/core/tools/useActionWithRefresh';
import { useServiceClock } from '@/core/tools/useServiceClock';
import { appState } from '@/device/app-state';
import { backButton } from '@/device/back-button';
import type { Notification } from '@/domain/messages';
import type { PassengerReservation } from '@/domain/reservations';
import { type ScheduleTab, scheduleTab } from '@/domain/schedule';
import { instantOf, scheduleDay } from '@/domain/venezuelaTime';
import { textParam } from '@/passenger/kit/routeParams';
import { useUnreadNotifications } from '@/passenger/kit/useUnreadNotifications';

import { cityOf } from './records';
import { useDesk, useDeskRefresh } from './useDesk';
import { useWizard } from './useWizard';
import { NO_TRIP, type TripParams } from './wishes';

const BASE = '/client/scheduled-rides';
const TICK_MS = 30_000;

/** The passenger's reservations, and the wizard that adds to them. */
export function useScheduledRides() {
  const { user } = useAuth();
  const router = useRouter();
  const navigation = useNavigation<{ setParams(params: object): void; isFocused(): boolean }>();
  const cache = useQueryClient();
  const city = cityOf(user);
  const now = useServiceClock(TICK_MS);
  const refresh = useDeskRefresh();
  const { busy, error, setError, run, answer } = useActionWithRefresh(refresh);
  const desk = useDesk(user?.id ?? '', city, busy);
  const today = scheduleDay(now);
  const tabOf = (ride: PassengerReservation) => scheduleTab(ride, false, today);
  /**
   * The tab that the passenger has chosen. It only counts for that day, since a ride may have to be
   * activated in time the next morning.
   */
  const [chosen, setChosen] = useState<{ tab: ScheduleTab; day: string }>();
  const firstTab = desk.rides.some((ride) => tabOf(ride) === 'TODAY') ? 'TODAY' : 'UPCOMING';
  /**
   * The ride of a tapped notification. Its tab is shown until the passenger chooses another one or
   * leaves the screen.
   */
  const [toldId, setToldId] = useState('');
  const told = desk.rides.find(({ id }) => id === toldId);
  const reservationId = textParam(useLocalSearchParams<TripParams>().reservation);
  if (reservationId && reservationId !== toldId) setToldId(reservationId);
  // Clear the address, so that the next notification about the same ride leads here, too.
  useEffect(() => {
    if (reservationId) navigation.setParams(NO_TRIP);
  }, [reservationId, navigation]);
  // Forget the tab when the screen is left. That ride may be over when the passenger comes back to
  // activate the next one.
  const forget = useCallback(() => {
    setToldId('');
    setChosen(undefined);
    setError('');
  }, [setError]);
  useFocusEffect(useCallback(() => forget, [forget]));
  // "Your driver isn't online yet" is wrong once a notification says that the driver can come. Look
  // for it in the list, since pages in browsers receive none. One that is older than the message may
  // appear there later, and changes nothing.
  const newsAt = objectRows<Notification>(useUnreadNotifications().data).find(
    ({ type }) => type === 'RIDE_SCHEDULED',
  )?.createdAt;
  const messageAt = useRef(0);
  useEffect(() => {
    messageAt.current = serviceNow();
  }, [error]);
  useEffect(() => {
    if (newsAt && instantOf(newsAt) > messageAt.current) setError('');
  }, [newsAt, setError]);
  // Outside the app, the passenger may read the notification before the list is loaded again.
  useEffect(
    () => appState.subscribe((activity) => activity === 'background' && setError('')),
    [setError],
  );
  const selectTab = (tab: ScheduleTab) => {
    setToldId('');
    setChosen({ tab, day: today });
  };
  const tab = told ? tabOf(told) : chosen?.day === today ? chosen.tab : firstTab;

  /** Shows the terms to a passenger who hasn't accepted them, who then has to repeat the action. */
  const asked = (action: () => Promise<unknown>) => async () => {
    try {
      await action();
    } catch (failure) {
      void acceptedTermsAfter('PASSENGER_TERMS', failure).then((accepted) => {
        if (accepted) setError('Términos aceptados. Repite la acción para continuar.');
      });
      throw failure;
    }
  };
  const act = (path: string, method: 'POST' | 'DELETE' = 'POST', body = {}) => {
    // Stay on this tab, so that the next day's ride isn't mistaken for the cancelled one.
    selectTab(tab);
    return answer(asked(() => insist(path, body, { method })));
  };
  const pathOf = ({ id }: PassengerReservation) => `${BASE}/${encodeURIComponent(id)}`;

  const wizard = useWizard({
    desk,
    city,
    now,
    busy,
    run: (action) => run(asked(action)),
    answer: (action) => answer(asked(action)),
    refresh,
    say: setError,
    onBooked: (scheduledAt) => selectTab(scheduleDay(scheduledAt) <= today ? 'TODAY' : 'UPCOMING'),
  });

  // The phone's back button goes back one step, like the header's, instead of closing the screen.
  const isWizard = wizard.step !== null;
  const isOnTop = useIsFocused();
  const stepBack = useEffectEvent(wizard.back);
  useEffect(() => {
    if (!isWizard || !isOnTop) return undefined;
    return backButton.onPress(() => stepBack());
  }, [isWizard, isOnTop]);

  return {
    ...desk,
    wizard,
    busy,
    now,
    message: error,
    tab,
    selectTab,
    refresh: () => void refresh(),
    confirm: (ride: PassengerReservation) => void act(`${pathOf(ride)}/confirm`),
    cancel: (ride: PassengerReservation) => void act(pathOf(ride), 'DELETE'),
    cancelSeries: (seriesId: string) =>
      void act(`${BASE}/series/${encodeURIComponent(seriesId)}`, 'DELETE'),
    activate: async (ride: PassengerReservation) => {
      // The service refuses if the ride was shown as free but no longer is.
      const { freeRide = false } = ride;
      const isDone = await act(`${pathOf(ride)}/activate`, 'POST', { freeRide });
      void cache.invalidateQueries({ queryKey: passengerKeys.activeRide });
      // A passenger who has gone elsewhere in the meantime stays there.
      if (isDone && navigation.isFocused()) router.navigate('/passenger/(tabs)/routes');
    },
  };
}
export type ScheduledRides = ReturnType<typeof useScheduledRides>;
