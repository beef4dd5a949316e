/*
 * Shows a centred card with an hourglass and the words of `NO_UNIT`, in the colours of the current
 * theme.
 */
import { Text } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Card } from '@/core/ui/Card';
import { Icon } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';

/**
 * The dialog for a missing unit in `missing.ts` takes its title and message from here, so a change
 * shows in both places.
 */
export const NO_UNIT = {
  title: 'Sin unidad asignada',
  text: 'El administrador debe aprobar tu cuenta y asignarte una unidad.',
};

/** Shown to a driver without any unit. */
export function EmptyState() {
  const { styles, colors } = useThemed(sheet);
  return (
    <Card style={styles.card}>
      <Icon name="hourglass-outline" size={34} color={colors.warning} />
      <Text accessibilityRole="header" style={styles.title}>
        {NO_UNIT.title}
      </Text>
      <Text style={styles.text}>{NO_UNIT.text}</Text>
    </Card>
  );
}

/**
 * The colours come after the spread text styles, so they win over a colour set there.
 */
const sheet = createThemedStyleSheet((c) => ({
  card: { alignItems: 'center', gap: 8, padding: 28 },
  title: { ...texts.section, color: c.text },
  text: { ...texts.body, textAlign: 'center', color: c.muted },
}));
