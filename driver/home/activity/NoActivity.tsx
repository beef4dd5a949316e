/*
 * Takes the place of the activity figures with a short notice and a refresh button, leaving the
 * loading itself to the caller.
 */
import { Text } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Button } from '@/core/ui/Button';
import { Card } from '@/core/ui/Card';
import { texts } from '@/core/ui/texts';

/** Shown until the service has sent the driver's activity report. */
export function NoActivity({
  refreshing,
  onRefresh,
}: {
  /**
   * Disables the button, so that no further refresh can be started from here while one is running.
   */
  refreshing: boolean;
  onRefresh: () => void;
}) {
  const { styles } = useThemed(sheet);
  return (
    <Card style={styles.card}>
      <Text style={styles.title}>Actividad no disponible</Text>
      <Button label="Actualizar" icon="refresh" disabled={refreshing} onPress={onRefresh} />
    </Card>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: { alignItems: 'center', gap: 12, padding: 22 },
  title: { ...texts.strong, color: c.text },
}));
