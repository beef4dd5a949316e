import { useIsFocused } from 'expo-router';

import { useServiceClock } from '@/core/tools/useServiceClock';

/** The service's time, updated every five seconds. It pauses while another screen is in front. */
export const useScreenClock = () => useServiceClock(5000, useIsFocused());
