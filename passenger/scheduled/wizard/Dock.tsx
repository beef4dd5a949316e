import type { ReactNode } from 'react';
import { View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { RideFooter } from '@/passenger/ride/kit/RideFooter';

import type { Wizard } from '../useWizard';

/** The tab bar's raised button is between the two buttons. */
const TAB_BUTTON_WIDTH = 80;

interface Props {
  wizard: Wizard;
  /** Why the passenger can't go on. */
  children: ReactNode;
}

/** The buttons that lead through the steps, always within reach. */
export function Dock({ wizard, children }: Props) {
  const { styles } = useThemed(sheet);
  const { step, busy, canAdvance, wishes } = wizard;
  const request = wishes.frequency === 'ONCE' ? 'Solicitar reserva' : 'Solicitar serie';
  const label = { 1: 'Continuar', 2: 'Continuar', 3: 'Calcular tarifa', 4: request }[step ?? 1];
  return (
    <View style={styles.dock}>
      {children}
      <RideFooter
        label={label}
        step={step ?? undefined}
        back={wizard.back}
        next={wizard.advance}
        busy={busy}
        disabled={!canAdvance}
        backDisabled={busy}
        clearance={TAB_BUTTON_WIDTH}
      />
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  dock: { gap: 8, paddingVertical: 8, borderTopWidth: 1, borderColor: c.line },
}));
