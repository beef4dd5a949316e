import { LinearGradient } from 'expo-linear-gradient';
import { StyleSheet } from 'react-native';

import { useKeltoTheme } from './KeltoThemeProvider';

const LIGHT = ['#D7E7F1', '#E4EDF4', '#EEF3F7', '#F6F7FA'] as const;
const DARK = ['#06101D', '#081727', '#0A1B2E', '#07111F'] as const;

/** The soft gradient behind every passenger screen. */
export function KeltoBackground() {
  const { mode } = useKeltoTheme();
  return (
    <LinearGradient
      colors={mode === 'dark' ? DARK : LIGHT}
      locations={[0, 0.34, 0.7, 1]}
      start={{ x: 0.08, y: 0 }}
      end={{ x: 0.72, y: 1 }}
      pointerEvents="none"
      style={StyleSheet.absoluteFill}
    />
  );
}
