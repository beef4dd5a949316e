import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { ANNOUNCED_NEWS } from '@/core/ui/announced';
import { Card } from '@/core/ui/Card';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';

export function LoadingState({ label = 'Cargando información…' }: { label?: string }) {
  const { styles, colors } = useThemed(sheet);
  return (
    <Card {...ANNOUNCED_NEWS} style={styles.card}>
      <Spinner size="small" color={colors.tealDark} />
      <View style={styles.texts}>
        <Text style={styles.title}>Un momento</Text>
        <Text style={styles.text}>{label}</Text>
      </View>
    </Card>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  texts: { flex: 1 },
  title: { ...texts.strong, color: c.text },
  text: { ...texts.note, color: c.muted },
}));
