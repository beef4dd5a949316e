/*
 * Draws a plain full-screen message with one button that asks the router to render the failed
 * route again. Everything it shows is fixed in the code, colours included, because the providers
 * may be part of what failed, so calling a theme or session hook here could throw a second time.
 */
import type { ErrorBoundaryProps } from 'expo-router';
import { Pressable, ScrollView, StyleSheet, Text } from 'react-native';

import { fonts } from '@/core/theme/driverTheme';

/**
 * Shown when rendering fails and no screen's own error page has caught it. It needs neither the
 * theme nor the session, and belongs to neither mode.
 */
export function RootError({ retry }: Pick<ErrorBoundaryProps, 'retry'>) {
  // `retry` returns a promise, which `void` discards. If rendering fails again, the router comes
  // back to this page.
  return (
    <ScrollView style={styles.screen} contentContainerStyle={styles.page}>
      <Text accessibilityRole="header" style={styles.title}>
        No pudimos mostrar esta pantalla
      </Text>
      <Text style={styles.text}>Tu sesión se conserva. Inténtalo de nuevo.</Text>
      <Pressable
        accessibilityRole="button"
        onPress={() => void retry()}
        style={({ pressed }) => [styles.button, pressed && styles.pressed]}
      >
        <Text style={styles.buttonText}>Reintentar</Text>
      </Pressable>
    </ScrollView>
  );
}

/**
 * `flexGrow` lets the content fill the screen and stay centred when it is short, yet scroll when
 * enlarged text makes it taller.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: '#1F262E' },
  page: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', gap: 10, padding: 28 },
  title: {
    fontFamily: fonts.black,
    fontSize: 22,
    lineHeight: 28,
    textAlign: 'center',
    color: '#FFFFFF',
  },
  text: {
    fontFamily: fonts.medium,
    fontSize: 15,
    lineHeight: 22,
    textAlign: 'center',
    color: '#C9D1D9',
  },
  button: {
    minHeight: 50,
    minWidth: 220,
    marginTop: 14,
    paddingHorizontal: 20,
    paddingVertical: 10,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 14,
    backgroundColor: '#FFFFFF',
  },
  pressed: { opacity: 0.75 },
  buttonText: { fontFamily: fonts.bold, fontSize: 16, textAlign: 'center', color: '#1F262E' },
});
