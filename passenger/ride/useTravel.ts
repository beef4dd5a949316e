import { useRouter } from 'expo-router';

import { useKeltoSpotlight } from '@/passenger/shell/tour/KeltoSpotlightProvider';

import { newTrip } from './plan/params';

/** Opens an empty planner. */
export function useTravel() {
  const router = useRouter();
  const { finish } = useKeltoSpotlight();
  return () => {
    finish();
    router.navigate({ pathname: '/passenger/(tabs)/routes', params: newTrip() });
  };
}
