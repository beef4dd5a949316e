import { Text } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { Button } from '@/core/ui/Button';
import { Card } from '@/core/ui/Card';
import { Icon } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';

interface Props {
  message?: string | null;
  onRetry?: () => void;
}

export function ErrorState({ message, onRetry }: Props) {
  const { styles, colors } = useThemed(sheet);
  return (
    <Card {...ANNOUNCED_ERROR} style={styles.card}>
      <Icon name="cloud-offline-outline" size={30} color={colors.warning} />
      <Text style={styles.title}>No pudimos actualizar</Text>
      <Text style={styles.text}>{message || 'Comprueba tu conexión e inténtalo de nuevo.'}</Text>
      {onRetry && (
        <Button
          kind="blue"
          icon="refresh"
          label="Reintentar"
          onPress={onRetry}
          style={styles.retry}
        />
      )}
    </Card>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: { alignItems: 'center', gap: 7, padding: 22 },
  title: { ...texts.section, color: c.text },
  text: { ...texts.body, color: c.muted, textAlign: 'center' },
  retry: { marginTop: 8 },
}));
