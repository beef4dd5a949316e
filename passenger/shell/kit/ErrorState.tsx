/*
 * Draws a card saying that an update failed, with the caller's message or a general hint about the
 * connection, and a retry button if the caller can retry. It keeps no state: the caller decides
 * when the card appears and goes, and each press reaches the caller's handler directly.
 */
import { Pressable, Text, View } from 'react-native';

import { colors, createThemedStyleSheet, fonts, radius } from '@/core/theme/passengerTheme';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { Icon } from '@/core/ui/Icon';

interface Props {
  /**
   * Null, undefined and an empty string all lead to the general hint.
   */
  message?: string | null;
  /**
   * Without a handler, no button is drawn.
   */
  onRetry?: () => void;
}

/**
 * The handler is passed on as it is, so React Native calls it with the press event, which would
 * fill an optional first parameter.
 */
export function ErrorState({ message, onRetry }: Props) {
  return (
    <View {...ANNOUNCED_ERROR} style={styles.card}>
      <Icon name="cloud-offline-outline" size={30} color={colors.warning} />
      <Text style={styles.title}>No pudimos actualizar</Text>
      <Text style={styles.text}>{message || 'Comprueba tu conexión e inténtalo de nuevo.'}</Text>
      {onRetry && (
        <Pressable
          accessibilityRole="button"
          onPress={onRetry}
          style={({ pressed }) => [styles.retry, pressed && styles.pressed]}
        >
          <Icon name="refresh" size={17} color={colors.onNavy} />
          <Text style={styles.retryText}>Reintentar</Text>
        </Pressable>
      )}
    </View>
  );
}

const styles = createThemedStyleSheet((c) => ({
  card: {
    alignItems: 'center',
    gap: 7,
    padding: 22,
    borderRadius: radius.lg,
    borderWidth: 1,
    borderColor: c.line,
    backgroundColor: c.surface,
  },
  title: { fontFamily: fonts.black, fontSize: 16, color: c.text },
  text: { fontFamily: fonts.medium, fontSize: 13, color: c.muted, textAlign: 'center' },
  retry: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 7,
    minHeight: 46,
    marginTop: 8,
    paddingHorizontal: 20,
    borderRadius: radius.md,
    backgroundColor: c.navyLight,
  },
  pressed: { opacity: 0.8 },
  retryText: { fontFamily: fonts.bold, fontSize: 14, color: c.onNavy },
}));
