import { Image } from 'expo-image';
import { Text, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';

import { KeltoBackground } from './KeltoBackground';

const MARK = require('@/assets/passenger/brand/kelto-mark.png');

/** Shown in place of a screen until the session, or whatever else it needs first, has loaded. */
export function SessionLoadingScreen({ label }: { label?: string }) {
  const { styles, colors } = useThemed(sheet);
  return (
    <SafeAreaView style={styles.screen}>
      <KeltoBackground />
      <View style={styles.box}>
        <Image source={MARK} aria-hidden contentFit="contain" style={styles.mark} />
      </View>
      <Text style={styles.name}>KELTO</Text>
      <Spinner size="large" color={colors.tealDark} />
      <Text style={styles.label}>{label || 'Restaurando tu sesión…'}</Text>
    </SafeAreaView>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  screen: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 14 },
  box: { width: 84, height: 84, alignItems: 'center', justifyContent: 'center' },
  mark: { width: 68, height: 68 },
  name: { ...texts.title, letterSpacing: 4, color: c.text },
  label: { ...texts.body, color: c.muted },
}));
