import type { ReactNode } from 'react';
import { Text } from 'react-native';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Press } from '@/core/ui/Press';

import { Strip, useInSight } from './Strip';

export function ChipStrip({ children }: { children: ReactNode }) {
  const { styles } = useThemed(sheet);
  return <Strip contentContainerStyle={styles.chips}>{children}</Strip>;
}

interface Props {
  label: string;
  isChosen: boolean;
  /** Whether the chip is switched on and off by itself, instead of being one of several choices. */
  isSwitch?: boolean;
  count?: number;
  /** Drawn before the label, in the same colour. */
  picture?: (ink: string) => ReactNode;
  onPress: () => void;
}

export function Chip({ label, isChosen, isSwitch = false, count, picture, onPress }: Props) {
  const { styles, colors } = useThemed(sheet);
  const onLayout = useInSight(isChosen && !isSwitch);
  const ink = isChosen ? colors.white : colors.text;
  const state = isSwitch
    ? ({ accessibilityRole: 'switch', 'aria-checked': isChosen } as const)
    : { 'aria-selected': isChosen };
  return (
    <Press
      {...state}
      onLayout={onLayout}
      onPress={onPress}
      style={[styles.chip, isChosen && styles.chosen]}
    >
      {picture?.(ink)}
      <Text style={[styles.label, { color: ink }]}>{label}</Text>
      {count !== undefined && <Text style={styles.count}>{count}</Text>}
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  chips: { gap: 8 },
  chip: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 7,
    minHeight: 44,
    paddingHorizontal: 14,
    borderRadius: radius.pill,
  },
  chosen: { borderColor: c.blue, backgroundColor: c.brandNavy },
  label: { fontFamily: fonts.bold, fontSize: 13 },
  count: {
    minWidth: 20,
    paddingHorizontal: 5,
    paddingVertical: 1,
    borderRadius: 10,
    overflow: 'hidden',
    fontFamily: fonts.bold,
    fontSize: 11,
    textAlign: 'center',
    color: c.tealDark,
    backgroundColor: c.skyStrong,
  },
}));
