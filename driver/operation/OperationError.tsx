import { type ErrorBoundaryProps, useRouter } from 'expo-router';
import { useEffect, useState } from 'react';
import { Pressable, StyleSheet, Text, View } from 'react-native';

/**
 * Replaces the operation screen if it can't be rendered. It uses none of the app's own components,
 * since one of them may be the cause.
 */
export function ErrorBoundary({ error, retry }: ErrorBoundaryProps) {
  const router = useRouter();
  const [isRetrying, setRetrying] = useState(false);

  useEffect(() => {
    const { name, message, stack } = (error ?? {}) as Partial<Error>;
    console.error('[KELTO_OPERATION_ERROR]', name || 'Error', message || 'Sin mensaje');
    if (stack) console.error(`[KELTO_OPERATION_STACK]\n${stack}`);
  }, [error]);

  async function tryAgain() {
    setRetrying(true);
    try {
      await retry();
    } catch (failure) {
      const { stack, message } = (failure ?? {}) as Partial<Error>;
      console.error('[KELTO_OPERATION_RETRY]', stack || message);
    }
    setRetrying(false);
  }

  return (
    <View style={styles.page}>
      <View style={styles.card}>
        <Text accessibilityRole="header" style={styles.title}>
          No pudimos abrir Operación
        </Text>
        <Text style={styles.text}>
          Tu jornada no se finaliza por este error. Detente en un lugar seguro y reintenta antes de
          continuar atendiendo pasajeros.
        </Text>
        <Pressable
          accessibilityRole="button"
          disabled={isRetrying}
          onPress={tryAgain}
          style={[styles.button, styles.primary]}
        >
          <Text style={styles.label}>{isRetrying ? 'Reintentando…' : 'Reintentar'}</Text>
        </Pressable>
        <Pressable
          accessibilityRole="button"
          onPress={() => router.replace({ pathname: '/home', params: { section: 'zonas' } })}
          style={styles.button}
        >
          <Text style={styles.label}>Volver a Inicio</Text>
        </Pressable>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, justifyContent: 'center', padding: 24, backgroundColor: '#E6EDF6' },
  card: { gap: 12, padding: 20, borderRadius: 18, backgroundColor: '#FFFFFF' },
  title: { fontSize: 22, fontWeight: '800', color: '#071E46' },
  text: { fontSize: 14, lineHeight: 20, color: '#445970' },
  button: { minHeight: 52, borderRadius: 12, alignItems: 'center', justifyContent: 'center' },
  primary: { backgroundColor: '#B6F000' },
  label: { fontSize: 16, fontWeight: '700', color: '#071E46' },
});
