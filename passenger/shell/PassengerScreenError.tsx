import { useRouter } from 'expo-router';
import { useEffect, useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';

import { fonts } from '@/core/theme/passengerTheme';

interface Props {
  error: Error;
  /** Draws the failed route again. */
  retry: () => Promise<void>;
}

/**
 * Shown in place of a passenger screen that fails to draw, and if need be of their whole layout: it
 * stands on its own, without theme, cache or dialogs.
 */
export function PassengerScreenError({ error, retry }: Props) {
  const router = useRouter();
  const [retrying, setRetrying] = useState(false);
  const [failedAgain, setFailedAgain] = useState(false);

  useEffect(() => {
    console.error('[KELTO passenger render]', error);
  }, [error]);

  async function tryAgain() {
    setRetrying(true);
    setFailedAgain(false);
    try {
      await retry();
    } catch {
      setFailedAgain(true);
    } finally {
      setRetrying(false);
    }
  }

  return (
    <View style={styles.page}>
      <View style={styles.card}>
        <Text style={styles.brand}>KELTO</Text>
        <Text accessibilityRole="header" style={styles.title}>
          No pudimos mostrar esta pantalla
        </Text>
        <Text style={styles.text}>
          Tu sesión se conserva. Si tienes un viaje activo, vuelve a abrir Viajar para consultar su
          estado antes de solicitar otro.
        </Text>
        <Pressable
          accessibilityRole="button"
          disabled={retrying}
          onPress={tryAgain}
          style={[styles.button, styles.main, retrying && styles.disabled]}
        >
          <Text style={styles.mainText}>{retrying ? 'Reintentando…' : 'Reintentar pantalla'}</Text>
        </Pressable>
        <Pressable
          accessibilityRole="button"
          onPress={() => router.replace('/passenger')}
          style={[styles.button, styles.second]}
        >
          <Text style={styles.secondText}>Volver a Inicio</Text>
        </Pressable>
        {failedAgain && (
          <Text accessibilityRole="alert" style={styles.failure}>
            No pudimos reabrir la pantalla. Intenta volver a Inicio.
          </Text>
        )}
        <Text selectable style={styles.diagnosis}>
          Diagnóstico: {error?.name || 'Error'}
        </Text>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  page: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    padding: 20,
    backgroundColor: '#EEF3F8',
  },
  card: {
    width: '100%',
    maxWidth: 420,
    gap: 10,
    padding: 24,
    borderRadius: 22,
    backgroundColor: '#FFFFFF',
  },
  brand: { fontFamily: fonts.black, fontSize: 13, letterSpacing: 3, color: '#0757E8' },
  title: { fontFamily: fonts.black, fontSize: 21, lineHeight: 27, color: '#071E46' },
  text: { fontFamily: fonts.medium, fontSize: 14, lineHeight: 21, color: '#4C6178' },
  button: { minHeight: 50, alignItems: 'center', justifyContent: 'center', borderRadius: 14 },
  main: { marginTop: 8, backgroundColor: '#071E46' },
  mainText: { fontFamily: fonts.bold, fontSize: 15, color: '#FFFFFF' },
  second: { borderWidth: 1, borderColor: '#CBD7E3' },
  secondText: { fontFamily: fonts.bold, fontSize: 15, color: '#071E46' },
  disabled: { opacity: 0.55 },
  failure: { fontFamily: fonts.medium, fontSize: 13, color: '#B4232F' },
  diagnosis: { fontFamily: fonts.regular, fontSize: 11, color: '#6B7F94' },
});
