import { ActivityIndicator, Pressable, Text, View } from 'react-native';

import type { BiometricState } from '@/core/session/session';
import { colors, createThemedStyleSheet, fonts, radius } from '@/core/theme/passengerTheme';
import { Icon } from '@/core/ui/Icon';

interface Props {
  biometrics: BiometricState;
  isRunning: boolean;
  disabled: boolean;
  onPress: () => void;
}

/** The quick way in, above the form. */
export function BiometricEntry({ biometrics, isRunning, disabled, onPress }: Props) {
  const { available, kind, actionLabel, reason } = biometrics;
  return (
    <View style={styles.block}>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={actionLabel}
        aria-busy={isRunning}
        disabled={disabled}
        onPress={onPress}
        style={({ pressed }) => [
          styles.button,
          pressed && styles.pressed,
          disabled && styles.disabled,
        ]}
      >
        <View style={styles.tile}>
          {isRunning ? (
            <ActivityIndicator color={colors.tealDark} />
          ) : (
            <Icon
              name={kind === 'fingerprint' ? 'finger-print-outline' : 'scan-outline'}
              size={25}
              color={colors.tealDark}
            />
          )}
        </View>
        <View style={styles.texts}>
          <Text style={styles.title}>{isRunning ? 'Confirmando identidad…' : actionLabel}</Text>
          <Text style={styles.text}>
            {available ? 'Acceso rápido y protegido en este dispositivo' : reason}
          </Text>
        </View>
        <Icon name="chevron-forward" size={19} color={colors.muted} />
      </Pressable>
      <View style={styles.divider}>
        <View style={styles.line} />
        <Text style={styles.or}>O USA TU CONTRASEÑA</Text>
        <View style={styles.line} />
      </View>
    </View>
  );
}

const styles = createThemedStyleSheet((c) => ({
  block: { gap: 16 },
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 70,
    padding: 11,
    borderWidth: 1,
    borderRadius: radius.lg,
    borderColor: c.skyStrong,
    backgroundColor: c.sky,
  },
  pressed: { opacity: 0.8 },
  disabled: { opacity: 0.55 },
  tile: {
    width: 46,
    height: 46,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 14,
    backgroundColor: c.surface,
  },
  texts: { flex: 1, gap: 2 },
  title: { fontFamily: fonts.bold, fontSize: 15, color: c.text },
  text: { fontFamily: fonts.medium, fontSize: 12, lineHeight: 17, color: c.muted },
  divider: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  line: { flex: 1, height: 1, backgroundColor: c.line },
  or: { fontFamily: fonts.bold, fontSize: 10, letterSpacing: 1, color: c.muted },
}));
