import { StatusBar } from 'expo-status-bar';
import { StyleSheet, View } from 'react-native';

import { KeltoModalProvider } from '@/passenger/kit/dialogs/KeltoModalProvider';
import { KeltoBackground } from '@/passenger/kit/KeltoBackground';
import { KeltoThemeProvider, useKeltoTheme } from '@/passenger/kit/KeltoThemeProvider';
import { PassengerPickupTrackingBridge } from '@/passenger/ride/live/PassengerPickupTrackingBridge';

import { PassengerStack } from './PassengerStack';
import { QueryProvider } from './QueryProvider';

/** Around every screen below "/passenger". */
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
      </KeltoModalProvider>
    </View>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
});
