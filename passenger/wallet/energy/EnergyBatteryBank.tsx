import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { Icon } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';

import { energyBatteryLevels } from './energyLevels';

interface Props {
  amount: number;
  compact?: boolean;
  /** Whether the background is light or dark. */
  tone?: 'light' | 'dark';
  maxVisible?: number;
}

const SIZES = {
  regular: {
    cell: { width: 34, height: 54 },
    body: { width: 32, height: 48, borderWidth: 2.5, borderRadius: 8 },
    cap: { width: 11, height: 4 },
    inset: 2,
    flash: 15,
    gap: 5,
    more: 28,
  },
  compact: {
    cell: { width: 21, height: 35 },
    body: { width: 20, height: 31, borderWidth: 2, borderRadius: 5 },
    cap: { width: 8, height: 3 },
    inset: 1.5,
    flash: 10,
    gap: 3,
    more: 20,
  },
};

/** Energía as a row of batteries. */
export function EnergyBatteryBank(props: Props) {
  const { styles, colors } = useThemed(sheet);
  const { amount, compact = false, tone = 'light', maxVisible = compact ? 3 : 4 } = props;
  const size = compact ? SIZES.compact : SIZES.regular;
  const ink = tone === 'dark' ? colors.white : colors.navy;
  const levels = energyBatteryLevels(amount);
  const shown = levels.slice(0, Math.max(1, maxVisible));
  const hidden = levels.length - shown.length;
  const fillOf = (level: number) =>
    level <= 15 ? colors.danger : level <= 35 ? colors.warning : colors.lime;
  return (
    <View style={[styles.row, { gap: size.gap }]}>
      {shown.map((level, index) => (
        <View key={index} style={[styles.cell, size.cell]}>
          <View style={[styles.cap, size.cap, { backgroundColor: ink }]} />
          <View style={[styles.body, size.body, { borderColor: ink, padding: size.inset }]}>
            <View style={styles.room}>
              {level > 0 && (
                <View
                  style={{
                    height: `${Math.max(6, level)}%`,
                    borderRadius: size.body.borderRadius / 2,
                    backgroundColor: fillOf(level),
                  }}
                />
              )}
            </View>
            <View style={styles.flash}>
              <Icon name="flash" size={size.flash} color={level >= 55 ? colors.white : ink} />
            </View>
          </View>
        </View>
      ))}
      {hidden > 0 && (
        <View
          style={[
            styles.more,
            { height: size.more, minWidth: size.more, borderRadius: size.more / 2 },
          ]}
        >
          <Text style={styles.moreText}>+{hidden}</Text>
        </View>
      )}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  row: { flexDirection: 'row', alignItems: 'center' },
  cell: { alignItems: 'center' },
  cap: { borderTopLeftRadius: 2, borderTopRightRadius: 2 },
  body: { overflow: 'hidden' },
  room: { flex: 1, justifyContent: 'flex-end' },
  flash: {
    position: 'absolute',
    top: 0,
    right: 0,
    bottom: 0,
    left: 0,
    alignItems: 'center',
    justifyContent: 'center',
  },
  more: {
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 4,
    backgroundColor: c.lime,
  },
  moreText: { fontFamily: fonts.bold, fontSize: 11, ...texts.onLime },
}));
