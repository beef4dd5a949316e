import { StatusBar } from 'expo-status-bar';
import { lazy, Suspense } from 'react';
import { StyleSheet, View } from 'react-native';

import { useAuth } from '@/core/session/AuthProvider';
import { KeltoModalProvider } from '@/passenger/kit/dialogs/KeltoModalProvider';
import { KeltoBackground } from '@/passenger/kit/KeltoBackground';
import { KeltoThemeProvider, useKeltoTheme } from '@/passenger/kit/KeltoThemeProvider';
import { PassengerPickupTrackingBridge } from '@/passenger/ride/live/PassengerPickupTrackingBridge';

import { PassengerStack } from './PassengerStack';
import { QueryProvider } from './QueryProvider';

// Load this large part lazily: browsers load every layout before the first screen.
const RideFollower = lazy(() => import('@/passenger/ride/live/RideFollower'));

/** The layout around every screen below "/passenger". */
export function PassengerLayout() {
  return (
    <KeltoThemeProvider>
      <QueryProvider>
        <PassengerContent />
      </QueryProvider>
    </KeltoThemeProvider>
  );
}

function PassengerContent() {
  const { mode } = useKeltoTheme();
  return (
    <View style={styles.fill}>
      <KeltoBackground />
      <StatusBar style={mode === 'dark' ? 'light' : 'dark'} />
      <KeltoModalProvider>
        <PassengerStack />
        <PassengerPickupTrackingBridge />
        <FollowedRide />
      </KeltoModalProvider>
    </View>
  );
}

function FollowedRide() {
  const { user } = useAuth();
  if (!user) return null;
  return (
    <Suspense fallback={null}>
      <RideFollower key={user.id} />
    </Suspense>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
});
