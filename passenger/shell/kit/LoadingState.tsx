/*
 * Draws a card with a spinner, a fixed heading and a line that says what is being loaded.
 */
import { ActivityIndicator, Text, View } from 'react-native';

import { colors, createThemedStyleSheet, fonts, radius } from '@/core/theme/passengerTheme';
import { ANNOUNCED_NEWS } from '@/core/ui/announced';

/**
 * The default replaces only a missing label; an empty string is drawn as it is and leaves the line
 * blank.
 */
export function LoadingState({ label = 'Cargando información…' }: { label?: string }) {
  return (
    <View {...ANNOUNCED_NEWS} style={styles.card}>
      <ActivityIndicator size="small" color={colors.tealDark} />
      <View style={styles.texts}>
        <Text style={styles.title}>Un momento</Text>
        <Text style={styles.text}>{label}</Text>
      </View>
    </View>
  );
}

/**
 * `texts` takes the width left beside the spinner, so a long label wraps inside the card.
 */
const styles = createThemedStyleSheet((c) => ({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    padding: 16,
    borderRadius: radius.lg,
    borderWidth: 1,
    borderColor: c.line,
    backgroundColor: c.surface,
  },
  texts: { flex: 1 },
  title: { fontFamily: fonts.bold, fontSize: 14, color: c.text },
  text: { fontFamily: fonts.medium, fontSize: 12, color: c.muted },
}));
