import { useFocusEffect, useLocalSearchParams, useRouter } from 'expo-router';
import { useCallback, useEffect, useRef, useState } from 'react';

import { read } from '@/core/api/read';
import { useScreenQuery } from '@/core/data/useScreenQuery';
import { useAuth } from '@/core/session/AuthProvider';
import { displayedNumber } from '@/core/tools/rows';
import { useWayBack } from '@/core/tools/useWayBack';
import { useDemoSession } from '@/passenger/demo/useDemoSession';
import type { RouteParam } from '@/passenger/kit/routeParams';
import { useSavedRidePlaces } from '@/passenger/trayectos/places/useSavedRidePlaces';
import { useAccessWallet } from '@/passenger/wallet/useAccessWallet';

import { accountRide } from './live/liveRide';
import { LiveRideContext } from './live/rideContext';
import { PlannerPage } from './plan/face/PlannerPage';
import { readPlannerParams } from './plan/params';
import { createPlanner, type Planner } from './plan/planner';
import { PlannerContext } from './plan/plannerContext';
import type { PlannerDoors } from './plan/planTools';
import { useSharedRide } from './useSharedRide';

interface Props {
  /** Whether the request is for a vehicle that was chosen on the map. */
  directRequest?: boolean;
}

/** A passenger's trip, from planning it to rating it. */
export function TravelPlanner({ directRequest = false }: Props) {
  const userId = useAuth().user?.id ?? '';
  return <OwnPlanner key={userId} userId={userId} isDirect={directRequest} />;
}

function OwnPlanner({ userId, isDirect }: { userId: string; isDirect: boolean }) {
  const doors = useDoors(userId, isDirect);
  const [planner] = useState(() =>
    createPlanner({ userId, isDirect, live: accountRide(), doors: () => doors.current }),
  );
  useFacts(planner, userId);
  useHandovers(planner);
  useAskedRating(planner);
  useEffect(() => planner.start(), [planner]);
  useFocusEffect(useCallback(() => planner.focus(), [planner]));
  const sharedRide = useSharedRide(planner.live);
  return (
    <PlannerContext value={planner}>
      <LiveRideContext value={planner.live}>
        <PlannerPage sharedRide={sharedRide} />
      </LiveRideContext>
    </PlannerContext>
  );
}

/** What the planner needs from the screen around it, always in its latest version. */
function useDoors(userId: string, isDirect: boolean) {
  const router = useRouter();
  const back = useWayBack('/passenger/(tabs)');
  const { saveCustomPlace, remember } = useSavedRidePlaces(userId);
  const doors: PlannerDoors = {
    saveCustomPlace,
    remember,
    setParams: (params) => router.setParams(params),
    toHome() {
      if (isDirect) router.dismissTo('/passenger/(tabs)');
      else router.navigate('/passenger/(tabs)');
    },
    back,
  };
  const latest = useRef(doors);
  latest.current = doors;
  return latest;
}

function useHandovers(planner: Planner) {
  const raw = useLocalSearchParams<Record<string, string | string[]>>();
  const handed = JSON.stringify(raw);
  useEffect(
    () => planner.hear(readPlannerParams(JSON.parse(handed) as Record<string, RouteParam>)),
    [planner, handed],
  );
}

/** The notification of a finished trip opens this screen with the id of the trip to be rated. */
function useAskedRating({ store, live }: Planner) {
  const router = useRouter();
  const { rate = '' } = useLocalSearchParams<{ rate?: string }>();
  useEffect(() => {
    if (!rate) return;
    router.setParams({ rate: '' });
    const { isRequesting, isUnconfirmed } = store.getState();
    if (!isRequesting && !isUnconfirmed) void live.actions.askRating(rate);
  }, [rate, router, store, live]);
}

const WALLET_AGAIN_MS = 5000;

interface RateAnswer {
  exchangeRate?: { rate?: unknown };
}

/**
 * Tells the planner what it needs to know from elsewhere. After a failed read, it keeps the last
 * values.
 */
function useFacts(planner: Planner, userId: string) {
  const { savedPlaces, recent } = useSavedRidePlaces(userId);
  const wallet = useAccessWallet({
    staleTime: 0,
    // Try again until the balance is known, since nobody can pay from it before then.
    refetchInterval: ({ state }) => state.data === undefined && WALLET_AGAIN_MS,
  }).data;
  const rate = useScreenQuery({
    queryKey: ['exchange-rate'],
    queryFn: () => read<RateAnswer | null>('/client/exchange-rate', { retry: false }),
    retry: false,
  }).data;
  const session = useDemoSession(userId);
  const { demoRunId = '', quickUnitId = '' } = useLocalSearchParams<Record<string, string>>();
  const isForDemo = demoRunId !== '' || quickUnitId.startsWith('demo-kelto-');
  const demo = session && (session.scope !== 'PUBLIC' || isForDemo) ? session : null;

  useEffect(() => planner.know({ savedPlaces, recent }), [planner, savedPlaces, recent]);
  useEffect(() => planner.know({ demo }), [planner, demo]);
  useEffect(() => {
    if (!wallet) return;
    const { balanceUsd, freeRides } = { ...wallet.wallet };
    planner.know({
      balanceUsd: displayedNumber(balanceUsd) ?? 0,
      hasFreeRide: (displayedNumber(freeRides) ?? 0) > 0,
    });
  }, [planner, wallet]);
  useEffect(() => {
    const known = [rate?.exchangeRate?.rate, wallet?.wallet?.exchangeRate].map(displayedNumber);
    const exchangeRate = known.find((value) => value !== null && value > 0);
    if (exchangeRate) planner.know({ exchangeRate });
  }, [planner, rate, wallet]);
}
