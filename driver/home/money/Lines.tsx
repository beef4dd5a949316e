import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { texts } from '@/core/ui/texts';

/** Names on the left and their amounts on the right, one pair below the other. */
export function Lines({ lines }: { lines: [name: string, amount: string][] }) {
  const { styles } = useThemed(sheet);
  return (
    <View style={styles.lines}>
      {lines.map(([name, amount]) => (
        <View key={name} accessible style={styles.line}>
          <Text style={styles.name}>{name}</Text>
          <Text style={styles.amount}>{amount}</Text>
        </View>
      ))}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  lines: { gap: 8 },
  line: { flexDirection: 'row', alignItems: 'baseline', gap: 12 },
  name: { flex: 1, ...texts.body, color: c.muted },
  amount: { ...texts.label, color: c.text },
}));
