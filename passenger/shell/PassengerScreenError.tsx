import { useRouter } from 'expo-router';
import { useEffect, useState } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';

import { fonts } from '@/core/theme/passengerTheme';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

interface Props {
  error: Error;
  /** Renders the failed screen again. */
  retry: () => Promise<void>;
}

/** Set during a retry. If the screen fails again, a new error page is mounted and reads it. */
let isReopening = false;

/**
 * Shown in place of a passenger screen that fails to render, or of the whole layout. So it works on
 * its own, without theme, cache or dialogs.
 */
export function PassengerScreenError({ error, retry }: Props) {
  const router = useRouter();
  const [retrying, setRetrying] = useState(false);
  const [failedAgain, setFailedAgain] = useState(isReopening);

  useEffect(() => {
    console.error('[KELTO passenger render]', error);
  }, [error]);

  useEffect(
    () => () => {
      isReopening = false;
    },
    [],
  );

  async function tryAgain() {
    setRetrying(true);
    setFailedAgain(false);
    isReopening = true;
    try {
      await retry();
    } catch {
      setFailedAgain(true);
    } finally {
      isReopening = false;
      setRetrying(false);
    }
  }

  function goHome() {
    router.replace('/passenger');
    // It may be the home itself that has failed.
    void retry();
  }

  return (
    <ScrollView style={styles.screen} contentContainerStyle={styles.page}>
      <View style={styles.card}>
        <Text style={styles.brand}>KELTO</Text>
        <Text accessibilityRole="header" style={styles.title}>
          No pudimos mostrar esta pantalla
        </Text>
        <Text style={styles.text}>
          Tu sesión se conserva. Si tienes un viaje activo, vuelve a abrir Viajar para consultar su
          estado antes de solicitar otro.
        </Text>
        <Press disabled={retrying} onPress={tryAgain} style={[styles.button, styles.main]}>
          <Text style={styles.mainText}>{retrying ? 'Reintentando…' : 'Reintentar pantalla'}</Text>
        </Press>
        <Press onPress={goHome} style={[styles.button, styles.second]}>
          <Text style={styles.secondText}>Volver a Inicio</Text>
        </Press>
        {failedAgain && (
          <Text {...ANNOUNCED_ERROR} style={styles.failure}>
            No pudimos reabrir la pantalla. Intenta volver a Inicio.
          </Text>
        )}
        <Text selectable style={styles.diagnosis}>
          Diagnóstico: {error?.name || 'Error'}
        </Text>
      </View>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: '#EEF3F8' },
  page: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', padding: 20 },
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
  button: {
    minHeight: 50,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 12,
    paddingVertical: 6,
    borderRadius: 14,
  },
  main: { marginTop: 8, backgroundColor: '#071E46' },
  mainText: { fontFamily: fonts.bold, fontSize: 15, textAlign: 'center', color: '#FFFFFF' },
  second: { borderWidth: 1, borderColor: '#CBD7E3' },
  secondText: { fontFamily: fonts.bold, fontSize: 15, textAlign: 'center', color: '#071E46' },
  failure: { ...texts.body, color: '#B4232F' },
  diagnosis: { fontFamily: fonts.regular, fontSize: 11, color: '#6B7F94' },
});
