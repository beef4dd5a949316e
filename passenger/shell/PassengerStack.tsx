import { Stack } from 'expo-router';

import { stackOptions } from '@/core/ui/stackOptions';
import { useReduceMotion } from '@/core/ui/useReduceMotion';

import { withScreenBoundary } from './ScreenBoundary';

/** A stack of passenger screens. */
export function PassengerStack() {
  return (
    <Stack screenOptions={stackOptions(useReduceMotion())} screenLayout={withScreenBoundary} />
  );
}

// The stacks inside the tabs "Viajar" and "Perfil".
export { PassengerStack as ProfileStackLayout, PassengerStack as RoutesStackLayout };
