/*
 * Draws days as a row of equally wide columns, each a track with a bar rising from its bottom and
 * a label underneath. The caller sets the row's height and the least bar heights, and `barShare`
 * weighs those against each day's own share.
 */
import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { texts } from '@/core/ui/texts';
import { durationText } from '@/driver/kit/formats';

import { barShare, type WorkDay } from './workRhythm';

interface Props {
  /**
   * Drawn from left to right in the given order. `date` is the React key, so it must be unique
   * within the list.
   */
  days: WorkDay[];
  /**
   * The height of the whole row, labels included, so a full bar is somewhat shorter.
   */
  height: number;
  /** The least height of a column, as a share: for a day with work, and for one without. */
  worked: number;
  /**
   * When left out, `barShare` uses 0 and a day without work shows an empty track.
   */
  idle?: number;
}

/** One column for each day. */
export function Bars({ days, height, worked, idle }: Props) {
  const { styles } = useThemed(sheet);
  // The share becomes a percentage of the track: 60 minutes beside a longest day of 600 is 0.1,
  // which a `worked` of 0.12 raises to 12%.
  return (
    <View style={[styles.bars, { height }]}>
      {days.map((day) => (
        <View
          key={day.date}
          accessible
          accessibilityLabel={`${day.label}, ${durationText(day.minutes)}`}
          style={styles.column}
        >
          <View style={styles.track}>
            <View style={[styles.bar, { height: `${barShare(day, worked, idle) * 100}%` }]} />
          </View>
          <Text numberOfLines={1} maxFontSizeMultiplier={1.2} style={styles.label}>
            {day.label}
          </Text>
        </View>
      ))}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  bars: { flexDirection: 'row', gap: 8 },
  column: { flex: 1, alignItems: 'center', gap: 6 },
  track: {
    flex: 1,
    width: '100%',
    maxWidth: 34,
    borderRadius: 9,
    overflow: 'hidden',
    justifyContent: 'flex-end',
    backgroundColor: c.softBlue,
  },
  bar: { borderRadius: 9, backgroundColor: c.brandLime },
  label: { ...texts.note, fontSize: 11, color: c.muted },
}));
