/*
 * Paints a full-size gradient of four colours, dark or light as the driver theme says, and lets
 * touches pass through.
 */
import { LinearGradient } from 'expo-linear-gradient';
import { StyleSheet } from 'react-native';

import { useKeltoDriverTheme } from '@/core/theme/KeltoDriverThemeProvider';

/**
 * Both lists need four colours, since the gradient pairs them with four `locations`.
 */
const LIGHT = ['#C5DAE9', '#D8E6F0', '#EAF1F6', '#F7F9FB'] as const;
const DARK = ['#06101D', '#081727', '#0A1B2E', '#07111F'] as const;

/** The soft gradient behind every screen. */
export function KeltoBackground() {
  const { isDark } = useKeltoDriverTheme();
  return (
    <LinearGradient
      colors={isDark ? DARK : LIGHT}
      locations={[0, 0.32, 0.68, 1]}
      start={{ x: 0.08, y: 0 }}
      end={{ x: 0.78, y: 1 }}
      pointerEvents="none"
      style={StyleSheet.absoluteFill}
    />
  );
}
