import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';

import type { Step } from '../state';

interface Props {
  step: Step;
  /**
   * Whether a vehicle was chosen on the map. If so, the first step isn't counted any more once it
   * is done.
   */
  direct?: boolean;
}

export function WizardProgress({ step, direct = false }: Props) {
  const { styles } = useThemed(sheet);
  const steps = direct && step >= 2 ? [2, 3, 4] : [1, 2, 3, 4];
  const count = `${steps.indexOf(step) + 1} de ${steps.length}`;
  return (
    <View style={styles.progress}>
      <View style={styles.row}>
        <Text maxFontSizeMultiplier={1.3} style={styles.label}>
          {direct ? 'SOLICITUD DIRECTA' : 'TU VIAJE'}
        </Text>
        <Text maxFontSizeMultiplier={1.3} style={styles.count}>
          {count}
        </Text>
      </View>
      <View aria-hidden style={styles.row}>
        {steps.map((each) => (
          <View key={each} style={[styles.segment, each <= step && styles.active]} />
        ))}
      </View>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  progress: { gap: 5 },
  row: { flexDirection: 'row', justifyContent: 'space-between', gap: 5 },
  label: { fontFamily: fonts.black, fontSize: 10, letterSpacing: 1.2, color: c.muted },
  count: { fontFamily: fonts.bold, fontSize: 11, color: c.muted },
  segment: { flex: 1, height: 4, borderRadius: 2, backgroundColor: c.muted, opacity: 0.3 },
  active: { backgroundColor: c.lime, opacity: 1 },
}));
