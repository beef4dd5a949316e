/*
 * Stands in for a section that is still loading: a captioned row with a spinner, followed by grey
 * rows that suggest the content to come. The grey shapes share one animated opacity, so they fade
 * in step.
 */
import { Animated, Text, View } from 'react-native';

import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { ANNOUNCED_NEWS } from '@/core/ui/announced';
import { bordered } from '@/core/ui/bordered';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';

import { usePulse } from './pulse';

interface Props {
  /**
   * Shown as text within the announced card, so it should name what is loading.
   */
  label?: string;
  icon?: IconName;
  /**
   * The number of grey rows below the caption. With 0, only the caption row remains.
   */
  rows?: number;
}

/** A placeholder for one section of a page. */
export function KeltoInlineLoader({ label = 'Cargando', icon = 'sync-outline', rows = 2 }: Props) {
  const { styles, colors } = useThemed(sheet);
  // Created once here and passed to each shape; a pulse per row could drift out of step.
  const opacity = usePulse(650);
  return (
    <View {...ANNOUNCED_NEWS} style={styles.card}>
      <View style={styles.row}>
        <View style={styles.icon}>
          <Icon name={icon} size={17} color={colors.navy} />
        </View>
        <Text style={styles.label}>{label}</Text>
        <Spinner size="small" color={colors.tealDark} />
      </View>
      {Array.from({ length: rows }, (_, row) => (
        <View key={row} style={[styles.row, styles.placeholder]}>
          <Animated.View style={[styles.tile, { opacity }]} />
          <View style={styles.bars}>
            <Animated.View
              style={[
                styles.bar,
                styles.upper,
                row % 2 ? styles.upperEven : styles.upperOdd,
                { opacity },
              ]}
            />
            <Animated.View
              style={[styles.bar, row % 2 ? styles.lowerEven : styles.lowerOdd, { opacity }]}
            />
          </View>
        </View>
      ))}
    </View>
  );
}

/**
 * `upper` follows `bar` in the style arrays, so its height of 10 replaces the 8. The names of the
 * widths count rows from one while the index starts at 0: row 0 takes the 'Odd' widths of 66% and
 * 45%, row 1 the 'Even' ones of 54% and 72%. The variation keeps the rows from looking like a
 * solid block.
 */
const sheet = createThemedStyleSheet((c) => ({
  card: {
    ...bordered(c),
    padding: 12,
    borderRadius: radius.lg,
  },
  row: { flexDirection: 'row', alignItems: 'center', gap: 11 },
  placeholder: { marginTop: 11, paddingTop: 11, borderTopWidth: 1, borderTopColor: c.line },
  icon: {
    width: 34,
    height: 34,
    borderRadius: 11,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.sky,
  },
  label: { flex: 1, ...texts.label, color: c.text },
  tile: { width: 38, height: 38, borderRadius: 12, backgroundColor: c.line },
  bars: { flex: 1, gap: 8 },
  bar: { height: 8, borderRadius: 4, backgroundColor: c.line },
  upper: { height: 10, borderRadius: 5 },
  upperOdd: { width: '66%' },
  upperEven: { width: '54%' },
  lowerOdd: { width: '45%' },
  lowerEven: { width: '72%' },
}));
