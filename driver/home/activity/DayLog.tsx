/*
 * Lists the days of a rhythm with the newest on top, one row for each day. Days without work keep
 * their row in a muted form, and only an empty list brings up the placeholder.
 */
import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Card } from '@/core/ui/Card';
import { Icon } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';
import { SectionHead } from '@/driver/home/kit/SectionHead';
import { Bar } from '@/driver/kit/Bar';
import { durationText } from '@/driver/kit/formats';
import { NothingYet } from '@/driver/kit/NothingYet';

import { barShare, type Rhythm, type WorkDay } from './workRhythm';

/**
 * The heading counts days with work, so it can be lower than the number of rows: days of 0, 100
 * and 201 minutes give three rows and "2 activos".
 */
export function DayLog({ rhythm }: { rhythm: Rhythm }) {
  const { styles } = useThemed(sheet);
  // `reverse` changes an array in place, and `rhythm` belongs to the parent, which shares it with
  // the other tabs. Without the copy, a second render with the same object would flip the order
  // back.
  const latestFirst = [...rhythm.days].reverse();
  return (
    <>
      <SectionHead
        eyebrow="REGISTRO RECIENTE"
        title="Actividad por día"
        side={`${rhythm.activeDays} activos`}
      />
      <Card style={styles.list}>
        {latestFirst.length === 0 && (
          <NothingYet icon="calendar-clear-outline" text="Tu registro aparecerá aquí." />
        )}
        {latestFirst.map((day, index) => (
          <Row key={day.date} day={day} isFirst={index === 0} />
        ))}
      </Card>
    </>
  );
}

/**
 * The dividing line is a top border, so the first row goes without it. `accessible` groups the
 * row, so a screen reader treats it as one item.
 */
function Row({ day, isFirst }: { day: WorkDay; isFirst: boolean }) {
  const { styles, colors } = useThemed(sheet);
  const { label, date, minutes } = day;
  // The same test as the one behind `activeDays`, so the rows with a checkmark add up to the
  // number in the heading.
  const hasWorked = minutes > 0;
  // The bar fills to at least 0.08 for a day with work: one minute beside 600 is a share of about
  // 0.002 and still shows as 8%. No `idle` is given, so a day without work stays at 0.
  return (
    <View accessible style={[styles.row, !isFirst && styles.parted]}>
      <View style={[styles.mark, hasWorked && styles.workedMark]}>
        <Icon
          name={hasWorked ? 'checkmark' : 'remove'}
          size={17}
          color={hasWorked ? colors.green : colors.muted}
        />
      </View>
      <View style={styles.words}>
        <View style={styles.line}>
          <Text style={styles.label}>{label}</Text>
          <Text style={hasWorked ? styles.label : styles.note}>
            {hasWorked ? durationText(minutes) : 'Sin actividad'}
          </Text>
        </View>
        <Bar filled={barShare(day, 0.08)} />
        <Text style={styles.note}>{date}</Text>
      </View>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  list: { paddingVertical: 4 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 12 },
  parted: { borderTopWidth: 1, borderTopColor: c.line },
  mark: {
    width: 34,
    height: 34,
    borderRadius: 17,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.surfaceAlt,
  },
  workedMark: { backgroundColor: c.successSoft },
  words: { flex: 1, gap: 5 },
  line: { flexDirection: 'row', justifyContent: 'space-between' },
  label: { ...texts.strong, color: c.text },
  note: { ...texts.note, color: c.muted },
}));
