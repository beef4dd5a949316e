import { Redirect, useLocalSearchParams } from 'expo-router';

import { isPassengerCapable } from '@/core/session/accountRules';
import { useAuth } from '@/core/session/AuthProvider';
import type { RouteParam } from '@/passenger/kit/routeParams';
import { SessionLoadingScreen } from '@/passenger/kit/SessionLoadingScreen';

import { readPlannerParams } from './plan/params';
import { TravelPlanner } from './TravelPlanner';

/** Requests a seat in a vehicle that was chosen on the map. */
export function QuickRequestScreen() {
  const { user, loading } = useAuth();
  const params = readPlannerParams(useLocalSearchParams<Record<string, RouteParam & string>>());
  if (loading) return <SessionLoadingScreen label="Restaurando tu sesión…" />;
  if (!user) return <Redirect href="/" />;
  if (!isPassengerCapable(user)) return <Redirect href="/mode" />;
  const { quickNonce, quickUnitId, quickJourneyId, quickTargetZoneId, demoUnitId } = params;
  const isAimed = Boolean(quickUnitId && quickJourneyId && quickTargetZoneId) || demoUnitId !== '';
  if (!quickNonce || !isAimed) return <Redirect href="/passenger/(tabs)" />;
  return <TravelPlanner directRequest />;
}
