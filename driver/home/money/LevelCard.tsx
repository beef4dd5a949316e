import { Image } from 'expo-image';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { Card } from '@/core/ui/Card';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { Bar } from '@/driver/kit/Bar';
import { getKeltoReputationLevel } from '@/driver/kit/reputationLevels';

import type { FinanceReport } from './finance';
import { levelProgress } from './levelProgress';

interface Props {
  finance: FinanceReport;
  onPress: () => void;
}

export function LevelCard({ finance, onPress }: Props) {
  const { styles, colors } = useThemed(sheet);
  const { name, percent, progress, record, goal, next, isTop } = levelProgress(finance);
  const { levelKey } = finance.commission ?? {};
  const { badge } = getKeltoReputationLevel({ key: levelKey, label: name, percent });
  return (
    <Press accessibilityLabel="Ver mi reputación y nivel Kelto" onPress={onPress}>
      <Card style={styles.card}>
        <View style={styles.line}>
          <Text style={styles.eyebrow}>TU NIVEL KELTO</Text>
          <Icon name="chevron-forward" size={16} color={colors.muted} />
        </View>
        <View style={styles.line}>
          <Image source={badge} aria-hidden contentFit="contain" style={styles.badge} />
          <View style={styles.words}>
            <Text style={styles.name}>{name}</Text>
            <Text style={styles.note}>{record}</Text>
          </View>
          <View style={styles.commission}>
            <Text maxFontSizeMultiplier={1.2} style={styles.percent}>
              {percent}%
            </Text>
            <Text maxFontSizeMultiplier={1.2} style={styles.percentNote}>
              comisión
            </Text>
          </View>
        </View>
        <Bar filled={progress} />
        <View style={styles.line}>
          <Text style={styles.note}>Progreso de nivel</Text>
          <Text style={styles.goal}>{goal}</Text>
        </View>
        <View style={styles.next}>
          <Icon
            name={isTop ? 'trophy' : 'trending-up'}
            size={16}
            color={isTop ? colors.green : colors.muted}
          />
          <Text style={[styles.note, styles.words]}>{next}</Text>
        </View>
      </Card>
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: { gap: 9 },
  line: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 10 },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  badge: { width: 46, height: 46 },
  words: { flex: 1, minWidth: 0 },
  name: { ...texts.section, color: c.text },
  note: { ...texts.note, lineHeight: 17, color: c.muted },
  commission: {
    paddingHorizontal: 11,
    paddingVertical: 6,
    borderRadius: 13,
    alignItems: 'center',
    backgroundColor: c.brandLime,
  },
  percent: { fontFamily: fonts.black, fontSize: 17, ...texts.onLime },
  percentNote: { ...texts.note, fontSize: 10, ...texts.onLime },
  goal: { ...texts.label, color: c.text },
  next: { flexDirection: 'row', alignItems: 'center', gap: 6 },
}));
