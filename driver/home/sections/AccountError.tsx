import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Button } from '@/core/ui/Button';
import { Icon } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';
import { loadAccount } from '@/driver/home/work/homeAnswers';
import type { Section } from '@/driver/home/work/homeStore';

const TITLES: Partial<Record<Section, string>> = {
  ganancias: 'No pudimos actualizar tus datos',
  actividad: 'No pudimos actualizar tu actividad',
};

interface Props {
  section: Section;
  text: string;
  /** The next try is running. */
  refreshing: boolean;
}

/** Says that the account couldn't be loaded, above the data from before. */
export function AccountError({ section, text, refreshing }: Props) {
  const { styles, colors } = useThemed(sheet);
  if (!text) return null;
  return (
    <View accessibilityRole="alert" style={styles.box}>
      <Icon name="cloud-offline-outline" size={22} color={colors.warning} />
      <View style={styles.words}>
        <Text style={styles.title}>{TITLES[section] ?? 'No pudimos cargar tu operación'}</Text>
        <Text style={styles.text}>{text}</Text>
      </View>
      <Button
        kind="navy"
        label="Reintentar"
        loading={refreshing}
        onPress={() => void loadAccount()}
      />
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  box: {
    flexDirection: 'row',
    // With large text, the button moves below.
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: 10,
    marginBottom: 10,
    padding: 11,
    borderRadius: 16,
    borderWidth: 1,
    borderColor: '#F4D48B',
    backgroundColor: '#FFF8E8',
  },
  words: { flex: 1, minWidth: 130 },
  title: { ...texts.strong, color: c.text },
  text: { ...texts.note, color: c.muted },
}));
