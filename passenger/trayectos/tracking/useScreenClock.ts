import { useIsFocused } from 'expo-router';

import { useServiceClock } from '@/core/tools/useServiceClock';

/** The service's time for a list of vehicles; it rests while another screen lies on top. */
export const useScreenClock = () => useServiceClock(5000, useIsFocused());
