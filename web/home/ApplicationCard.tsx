import { useRouter } from 'expo-router';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import type { HomeData } from '@/driver/home/work/useHomeData';

/** Leads drivers who aren't approved yet to their application. */
export function ApplicationCard({ data: { driver } }: { data: HomeData }) {
  const { styles, colors } = useThemed(sheet);
  const router = useRouter();
  if (!driver || driver.approved) return null;
  return (
    <Press onPress={() => router.push('/application')} style={styles.card}>
      <Icon name="shield-checkmark-outline" size={22} color={colors.warning} />
      <View style={styles.words}>
        <Text style={styles.title}>Consultar postulación</Text>
        <Text style={styles.text}>Tu cuenta requiere aprobación.</Text>
      </View>
      <Icon name="chevron-forward" size={17} color={colors.muted} />
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 11,
    minHeight: 60,
    marginBottom: 10,
    padding: 12,
    borderRadius: 16,
  },
  words: { flex: 1, minWidth: 0 },
  title: { ...texts.strong, color: c.text },
  text: { ...texts.note, color: c.muted },
}));
