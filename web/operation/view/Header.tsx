import { useRouter } from 'expo-router';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

import { useActions, useDay, useOperation } from './context';

/** Goes back to the home screen below this one. A second one would load the same data again. */
export function useLeave() {
  const router = useRouter();
  const { mayLeave } = useOperation();
  const goHome = () => router.dismissTo('/home');
  return { goHome, leave: () => mayLeave() && goHome() };
}

export function Header() {
  const { styles, colors } = useThemed(sheet);
  const { leave } = useLeave();
  const { refreshIfIdle } = useActions();
  const zone = useDay(({ journey }) => journey?.workZone?.name);
  return (
    <View style={styles.header}>
      <Press accessibilityLabel="Volver" onPress={leave} style={styles.button}>
        <Icon name="chevron-back" size={26} color={colors.text} />
      </Press>
      <View style={styles.words}>
        <Text style={styles.kicker}>KELTO · OPERACIÓN</Text>
        <Text accessibilityRole="header" numberOfLines={1} style={styles.title}>
          {zone ? `Hacia ${zone}` : 'Mapa de operación'}
        </Text>
      </View>
      <Press
        accessibilityLabel="Actualizar operación"
        onPress={refreshIfIdle}
        style={styles.button}
      >
        <Icon name="refresh" size={22} color={colors.text} />
      </Press>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  header: { flexDirection: 'row', alignItems: 'center', minHeight: 52 },
  button: { width: 48, height: 48, alignItems: 'center', justifyContent: 'center' },
  words: { flex: 1, minWidth: 0, gap: 1 },
  kicker: { ...texts.eyebrow, color: c.muted },
  title: { fontFamily: fonts.black, fontSize: 18, color: c.text },
}));
