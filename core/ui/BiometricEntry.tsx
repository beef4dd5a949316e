import { StyleSheet, Text, View } from 'react-native';

import type { BiometricState } from '@/core/session/biometrics';
import { fonts } from '@/core/theme/driverTheme';

import { Icon } from './Icon';
import { Press } from './Press';
import { Spinner } from './Spinner';
import { texts } from './texts';

interface Palette {
  text: string;
  muted: string;
  line: string;
  accent: string;
  /** Background of the icon. */
  surface: string;
  secondaryBg: string;
  secondaryLine: string;
}

interface Props {
  biometrics: BiometricState;
  /** The colours of the sign-in screen around it. */
  palette: Palette;
  isRunning: boolean;
  disabled: boolean;
  onPress: () => void;
}

/** The button for fingerprint or face above a sign-in form. */
export function BiometricEntry({ biometrics, palette: p, isRunning, disabled, onPress }: Props) {
  const { available, kind, actionLabel, reason } = biometrics;
  return (
    <>
      <Press
        accessibilityLabel={actionLabel}
        aria-busy={isRunning}
        disabled={disabled}
        onPress={onPress}
        style={[styles.button, { backgroundColor: p.secondaryBg, borderColor: p.secondaryLine }]}
      >
        <View style={[styles.icon, { backgroundColor: p.surface }]}>
          {isRunning ? (
            <Spinner size="small" color={p.accent} />
          ) : (
            <Icon
              name={kind === 'fingerprint' ? 'finger-print-outline' : 'scan-outline'}
              size={25}
              color={p.accent}
            />
          )}
        </View>
        <View style={styles.words}>
          <Text style={[styles.title, { color: p.text }]}>
            {isRunning ? 'Confirmando identidad…' : actionLabel}
          </Text>
          <Text style={[styles.text, { color: p.muted }]}>
            {available ? 'Acceso rápido y protegido en este dispositivo' : reason}
          </Text>
        </View>
        <Icon name="chevron-forward" size={19} color={p.accent} />
      </Press>
      <View style={styles.divider}>
        <View style={[styles.line, { backgroundColor: p.line }]} />
        <Text style={[styles.or, { color: p.muted }]}>O USA TU CONTRASEÑA</Text>
        <View style={[styles.line, { backgroundColor: p.line }]} />
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 70,
    paddingVertical: 8,
    paddingHorizontal: 11,
    borderWidth: 1,
    borderRadius: 18,
  },
  icon: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 42,
    height: 42,
    borderRadius: 13,
  },
  words: { flex: 1, gap: 1 },
  title: { fontFamily: fonts.black, fontSize: 14.5 },
  text: { fontFamily: fonts.medium, fontSize: 11.5, lineHeight: 16 },
  divider: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  line: { flex: 1, height: 1 },
  or: { ...texts.eyebrow },
});
