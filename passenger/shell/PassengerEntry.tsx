import { Redirect } from 'expo-router';

import { passengerDestination } from '@/core/session/accountRules';
import { useAuth } from '@/core/session/AuthProvider';
import { useKept } from '@/core/tools/useKept';
import { SessionLoadingScreen } from '@/passenger/kit/SessionLoadingScreen';

import { onboardingComplete } from './onboardingFlag';

/** "/passenger": the guide first, then the sign-in or the tabs. */
export function Index() {
  const { user, loading } = useAuth();
  const guided = useKept(onboardingComplete);

  if (loading || guided === undefined) return <SessionLoadingScreen label="Preparando Kelto…" />;
  return (
    <Redirect href={guided !== false ? passengerDestination(user) : '/passenger/onboarding'} />
  );
}
