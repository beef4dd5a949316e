import { useRouter } from 'expo-router';

import { useKeltoSpotlight } from '@/passenger/shell/tour/KeltoSpotlightProvider';

/** Said aloud, since the planner would otherwise go on with what an earlier screen has handed over. */
const NOTHING_CHOSEN = {
  planner: '1',
  q: '',
  demoRunId: '',
  quickComfort: '',
  quickUnitId: '',
  quickJourneyId: '',
  quickTargetZoneId: '',
  quickFlexible: '',
  demoUnitId: '',
  demoFlexible: '',
  destinationMapLat: '',
  destinationMapLng: '',
  originMapLat: '',
  originMapLng: '',
};

/** Opens an empty planner. */
export function useTravel() {
  const router = useRouter();
  const { finish } = useKeltoSpotlight();
  return () => {
    finish();
    router.navigate({
      pathname: '/passenger/(tabs)/routes',
      params: { ...NOTHING_CHOSEN, quickNonce: String(Date.now()) },
    });
  };
}
