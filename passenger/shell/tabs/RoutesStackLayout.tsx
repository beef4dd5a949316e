import { Stack } from 'expo-router';

import { stackOptions } from '@/core/ui/stackOptions';
import { useReduceMotion } from '@/core/ui/useReduceMotion';

/** The planner and the pages of single routes, inside the tab "Viajar". */
export function RoutesStackLayout() {
  return <Stack screenOptions={stackOptions(useReduceMotion())} />;
}
