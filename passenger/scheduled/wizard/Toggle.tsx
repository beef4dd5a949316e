import { Text } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

interface Props {
  label: string;
  /** Read aloud instead of a label that is only a letter. */
  name?: string;
  isOn: boolean;
  /** For a setting of its own, instead of one of several choices. */
  isSwitch?: boolean;
  /** Shares the row equally with its neighbours. */
  fills?: boolean;
  disabled: boolean;
  onPress: () => void;
}

export function Toggle({ label, name, isOn, isSwitch, fills, disabled, onPress }: Props) {
  const { styles } = useThemed(sheet);
  return (
    <Press
      accessibilityRole={isSwitch ? 'checkbox' : 'radio'}
      accessibilityLabel={name ?? label}
      aria-checked={isOn}
      disabled={disabled}
      onPress={onPress}
      style={[styles.toggle, fills && styles.fills, isOn && styles.on]}
    >
      <Text maxFontSizeMultiplier={1.3} style={[styles.label, isOn && styles.onLabel]}>
        {label}
      </Text>
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  toggle: {
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: 44,
    paddingHorizontal: 12,
    borderWidth: 1,
    borderRadius: 12,
    borderColor: c.line,
    backgroundColor: c.surfaceAlt,
  },
  fills: { flex: 1, paddingHorizontal: 2 },
  on: { borderColor: c.blue, backgroundColor: c.brandNavy },
  label: { ...texts.label, color: c.text },
  onLabel: { color: c.white },
}));
