import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import { connectedTime } from '@/driver/home/activity/workRhythm';
import { Figures } from '@/driver/home/kit/Figures';
import type { Work } from '@/driver/home/work/useWork';
import { usdText } from '@/driver/kit/formats';

interface Props {
  work: Pick<Work, 'finance' | 'activity'>;
  onPress: () => void;
}

/** What the day has brought so far. */
export function ActivityStrip({ work: { finance, activity }, onPress }: Props) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View style={styles.strip}>
      <View style={styles.head}>
        <Text accessibilityRole="header" style={styles.title}>
          Mi actividad
        </Text>
        <Press hitSlop={10} onPress={onPress} style={styles.link}>
          <Text style={styles.linkText}>Ver actividad</Text>
          <Icon name="chevron-forward" size={15} color={colors.blueText} />
        </Press>
      </View>
      <Figures
        figures={[
          { value: String(finance?.passages?.today ?? 0), label: 'Viajes hoy' },
          { value: usdText(finance?.earnings.todayUsd), label: 'Ganancia hoy' },
          {
            value: connectedTime(activity ?? {}),
            label: `Activo · ${activity?.periodDays ?? 30} días`,
          },
        ]}
      />
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  strip: { gap: 8, paddingTop: 9, borderTopWidth: 1, borderTopColor: c.line },
  head: { flexDirection: 'row', alignItems: 'center' },
  title: { flex: 1, ...texts.strong, color: c.text },
  link: { flexDirection: 'row', alignItems: 'center', gap: 3 },
  linkText: { ...texts.label, color: c.blue },
}));
