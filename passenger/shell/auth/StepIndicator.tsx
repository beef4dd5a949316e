import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';

import type { RegistrationStep } from './useRegistration';

export function StepIndicator({ step }: { step: RegistrationStep }) {
  const { styles } = useThemed(sheet);
  const isCode = step === 'code';
  return (
    <View
      accessible
      accessibilityRole="image"
      accessibilityLabel={isCode ? 'Paso 2 de 2: Verificación' : 'Paso 1 de 2: Tus datos'}
      style={styles.row}
    >
      <StepDot number="1" label="Tus datos" active={!isCode} complete={isCode} />
      <View style={[styles.line, isCode && styles.lineDone]} />
      <StepDot number="2" label="Verificación" active={isCode} />
    </View>
  );
}

// The largest font scale, since both steps must fit in one row.
const WIDEST_TEXT = 1.3;

interface DotProps {
  number: string;
  label: string;
  active: boolean;
  complete?: boolean;
}

function StepDot({ number, label, active, complete = false }: DotProps) {
  const { styles, colors } = useThemed(sheet);
  const isFilled = active || complete;
  return (
    <View style={styles.step}>
      <View style={[styles.dot, isFilled && styles.filled]}>
        {complete ? (
          <Icon name="checkmark" size={15} color={colors.onLime} />
        ) : (
          <Text
            maxFontSizeMultiplier={WIDEST_TEXT}
            style={[styles.number, isFilled && styles.limeNumber]}
          >
            {number}
          </Text>
        )}
      </View>
      <Text
        maxFontSizeMultiplier={WIDEST_TEXT}
        style={[styles.label, active && styles.activeLabel]}
      >
        {label}
      </Text>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  row: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: 10 },
  step: { flexShrink: 1, flexDirection: 'row', alignItems: 'center', gap: 7 },
  dot: {
    ...bordered(c),
    width: 26,
    height: 26,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 13,
  },
  filled: { borderColor: c.lime, backgroundColor: c.lime },
  number: { fontFamily: fonts.bold, fontSize: 12, color: c.muted },
  limeNumber: texts.onLime,
  label: { flexShrink: 1, ...texts.note, color: c.muted },
  activeLabel: { fontFamily: fonts.bold, color: c.text },
  line: { width: 34, height: 2, borderRadius: 1, backgroundColor: c.muted, opacity: 0.35 },
  lineDone: { backgroundColor: c.lime, opacity: 1 },
}));
