import type { ReactNode } from 'react';
import { KeyboardAvoidingView, Text, View } from 'react-native';
import { SafeAreaView } from 'react-native-safe-area-context';

import { FormScroll } from '@/core/forms/FormScroll';
import { getPreferredMode } from '@/core/session/preferredMode';
import {
  createThemedStyleSheet,
  fonts,
  radius,
  shadow,
  useThemed,
} from '@/core/theme/passengerTheme';
import { useKept } from '@/core/tools/useKept';
import { useWayBack } from '@/core/tools/useWayBack';
import { bordered } from '@/core/ui/bordered';
import { IconButton } from '@/core/ui/IconButton';
import { KeltoBackground } from '@/passenger/kit/KeltoBackground';

/** The frame of the registration and the password recovery. */
export function AuthPage({ children }: { children: ReactNode }) {
  const { styles } = useThemed(sheet);
  return (
    <SafeAreaView style={styles.screen}>
      <KeltoBackground />
      <KeyboardAvoidingView behavior="padding" style={styles.screen}>
        <FormScroll style={styles.page}>{children}</FormScroll>
      </KeyboardAvoidingView>
    </SafeAreaView>
  );
}

/** Goes back to the sign-in. Both modes have their own, and share these screens. */
export function BackButton() {
  const mode = useKept(getPreferredMode);
  return (
    <IconButton
      icon="arrow-back"
      label="Volver"
      size={BACK_BUTTON_SIZE}
      onPress={useWayBack(mode === 'driver' ? '/login' : '/passenger/login')}
    />
  );
}

export function AuthHeading({ title, subtitle }: { title: string; subtitle: string }) {
  const { styles } = useThemed(sheet);
  return (
    <View style={styles.heading}>
      <Text accessibilityRole="header" style={styles.title}>
        {title}
      </Text>
      <Text style={styles.subtitle}>{subtitle}</Text>
    </View>
  );
}

export function AuthCard({ children }: { children: ReactNode }) {
  const { styles } = useThemed(sheet);
  return <View style={styles.card}>{children}</View>;
}

export const BACK_BUTTON_SIZE = 46;

const sheet = createThemedStyleSheet((c) => ({
  screen: { flex: 1 },
  page: {
    flexGrow: 1,
    gap: 18,
    width: '100%',
    maxWidth: 600,
    alignSelf: 'center',
    paddingHorizontal: 18,
    paddingTop: 10,
    paddingBottom: 28,
  },
  heading: { gap: 5 },
  title: { fontFamily: fonts.black, fontSize: 26, color: c.text },
  subtitle: { fontFamily: fonts.medium, fontSize: 14, lineHeight: 20, color: c.muted },
  card: {
    ...bordered(c),
    gap: 14,
    padding: 16,
    borderRadius: radius.xl,
    ...shadow,
  },
}));
