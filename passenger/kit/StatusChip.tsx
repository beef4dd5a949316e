import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';

export type ChipTone = 'green' | 'warning' | 'danger' | 'teal';

const TONES = {
  green: { background: 'successSoft', ink: 'green' },
  warning: { background: 'warningSoft', ink: 'warning' },
  danger: { background: 'dangerSoft', ink: 'danger' },
  teal: { background: 'sky', ink: 'tealDark' },
} as const;

export function StatusChip({ label, tone = 'teal' }: { label: string; tone?: ChipTone }) {
  const { styles, colors } = useThemed(sheet);
  const { background, ink } = TONES[tone] ?? TONES.teal;
  return (
    <View style={[styles.chip, { backgroundColor: colors[background] }]}>
      <View style={[styles.dot, { backgroundColor: colors[ink] }]} />
      <Text
        numberOfLines={1}
        // The chip has a single line, often in a corner.
        maxFontSizeMultiplier={1.3}
        style={[styles.text, { color: colors[ink] }]}
      >
        {label}
      </Text>
    </View>
  );
}

const sheet = createThemedStyleSheet(() => ({
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    gap: 5,
    paddingHorizontal: 9,
    paddingVertical: 4,
    borderRadius: radius.pill,
  },
  dot: { width: 6, height: 6, borderRadius: 3 },
  text: { flexShrink: 1, fontFamily: fonts.bold, fontSize: 11 },
}));
