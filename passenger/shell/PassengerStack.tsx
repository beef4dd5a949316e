import { Stack } from 'expo-router';

import { stackOptions } from '@/core/ui/stackOptions';
import { useReduceMotion } from '@/core/ui/useReduceMotion';

import { withScreenBoundary } from './ScreenBoundary';

/** A stack of passengers' screens. */
export function PassengerStack() {
  return (
    <Stack screenOptions={stackOptions(useReduceMotion())} screenLayout={withScreenBoundary} />
  );
}

// Inside the tabs "Viajar" and "Perfil".
export { PassengerStack as ProfileStackLayout, PassengerStack as RoutesStackLayout };
