import { Stack } from 'expo-router';
import { StatusBar } from 'expo-status-bar';
import { StyleSheet, View } from 'react-native';

import { stackOptions } from '@/core/ui/stackOptions';
import { useReduceMotion } from '@/core/ui/useReduceMotion';

import { KeltoModalProvider } from './dialogs/KeltoModalProvider';
import { KeltoBackground } from './KeltoBackground';
import { KeltoThemeProvider, useKeltoTheme } from './KeltoThemeProvider';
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
  const reduceMotion = useReduceMotion();
  return (
    <View style={styles.fill}>
      <KeltoBackground />
      <StatusBar style={mode === 'dark' ? 'light' : 'dark'} />
      <KeltoModalProvider>
        <Stack screenOptions={stackOptions(reduceMotion)} />
      </KeltoModalProvider>
    </View>
  );
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
});
