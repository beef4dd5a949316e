import { Redirect } from 'expo-router';
import { useEffect, useState } from 'react';

import { useAuth } from '@/core/session/AuthProvider';

import { SessionLoadingScreen } from './kit/SessionLoadingScreen';
import { onboardingComplete } from './onboardingFlag';
import { passengerDestination } from './passengerEntry';

/** "/passenger": the guide first, then the sign-in or the tabs. */
export function Index() {
  const { user, loading } = useAuth();
  // Undefined until the device has answered.
  const [guided, setGuided] = useState<boolean>();

  useEffect(() => {
    let mounted = true;
    onboardingComplete()
      .catch(() => true)
      .then((complete) => mounted && setGuided(complete));
    return () => {
      mounted = false;
    };
  }, []);

  if (loading || guided === undefined) return <SessionLoadingScreen label="Preparando Kelto…" />;
  return <Redirect href={guided ? passengerDestination(user) : '/passenger/onboarding'} />;
}
