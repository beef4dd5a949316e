import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { IconButton } from '@/core/ui/IconButton';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

import {
  isWithin,
  isYearWithin,
  type Limits,
  MONTHS,
  movedDecade,
  type ShownMonth,
  weeksOf,
} from './calendar';
import { isoDay } from './dates';

/** What the calendar can show: the days of a month, the months, or the years of a decade. */

interface DaysProps {
  shown: ShownMonth;
  limits: Limits;
  /** The chosen day. Any other text marks no day. */
  chosen: string;
  onSelect: (day: string) => void;
}

/** The largest font scale, since seven days or five years share a row. */
export const LARGEST = 1.3;

const WEEKDAYS = ['L', 'M', 'M', 'J', 'V', 'S', 'D'];

export function Days({ shown, limits, chosen, onSelect }: DaysProps) {
  const { styles } = useThemed(sheet);
  return (
    <View>
      <View aria-hidden style={styles.week}>
        {WEEKDAYS.map((initial, index) => (
          <Text key={index} maxFontSizeMultiplier={LARGEST} style={[styles.cell, styles.weekday]}>
            {initial}
          </Text>
        ))}
      </View>
      {weeksOf(shown).map((week, index) => (
        <View key={index} style={styles.week}>
          {week.map((day, weekday) => {
            if (!day) return <View key={weekday} style={styles.cell} />;
            const iso = isoDay(shown.year, shown.month, day);
            const isChosen = iso === chosen;
            return (
              <Press
                key={weekday}
                accessibilityLabel={`${day} de ${MONTHS[shown.month]} de ${shown.year}`}
                aria-selected={isChosen}
                disabled={!isWithin(limits, iso)}
                disabledOpacity={0.3}
                onPress={() => onSelect(iso)}
                style={[styles.cell, isChosen && styles.chosen]}
              >
                <Text
                  maxFontSizeMultiplier={LARGEST}
                  style={[styles.strong, isChosen && styles.chosenText]}
                >
                  {day}
                </Text>
              </Press>
            );
          })}
        </View>
      ))}
    </View>
  );
}

interface MonthsProps {
  shown: ShownMonth;
  onSelect: (month: number) => void;
}

export function Months({ shown, onSelect }: MonthsProps) {
  const { styles } = useThemed(sheet);
  return (
    <View style={styles.grid}>
      {MONTHS.map((name, month) => (
        <Choice
          key={name}
          label={name.slice(0, 3)}
          isChosen={month === shown.month}
          onPress={() => onSelect(month)}
        />
      ))}
    </View>
  );
}

interface YearsProps {
  shown: ShownMonth;
  limits: Limits;
  /** The first year of the decade. */
  decade: number;
  onDecade: (decade: number) => void;
  onSelect: (year: number) => void;
}

export function Years({ shown, limits, decade, onDecade, onSelect }: YearsProps) {
  const { styles } = useThemed(sheet);
  const years = Array.from({ length: 10 }, (_, index) => decade + index);
  return (
    <>
      <View style={styles.row}>
        <IconButton
          icon="chevron-back"
          label="Década anterior"
          onPress={() => onDecade(movedDecade(decade, -1, limits))}
        />
        <Text maxFontSizeMultiplier={LARGEST} style={[styles.strong, styles.decade]}>
          {`${decade} – ${decade + 9}`}
        </Text>
        <IconButton
          icon="chevron-forward"
          label="Década siguiente"
          onPress={() => onDecade(movedDecade(decade, 1, limits))}
        />
      </View>
      <View style={styles.grid}>
        {years.map((year) => (
          <Choice
            key={year}
            label={String(year)}
            isNarrow
            isChosen={year === shown.year}
            disabled={!isYearWithin(limits, year)}
            onPress={() => onSelect(year)}
          />
        ))}
      </View>
    </>
  );
}

interface ChoiceProps {
  label: string;
  isChosen: boolean;
  /** Five to a row instead of three. */
  isNarrow?: boolean;
  disabled?: boolean;
  onPress: () => void;
}

function Choice({ label, isChosen, isNarrow, disabled, onPress }: ChoiceProps) {
  const { styles } = useThemed(sheet);
  return (
    <Press
      aria-selected={isChosen}
      disabled={disabled}
      disabledOpacity={0.3}
      onPress={onPress}
      style={[styles.choice, isNarrow && styles.narrow, isChosen && styles.chosen]}
    >
      <Text maxFontSizeMultiplier={LARGEST} style={[styles.strong, isChosen && styles.chosenText]}>
        {label}
      </Text>
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  strong: { ...texts.strong, fontSize: 15, color: c.text },
  decade: { flex: 1, textAlign: 'center' },
  week: { flexDirection: 'row' },
  cell: { flex: 1, height: 42, alignItems: 'center', justifyContent: 'center', borderRadius: 12 },
  weekday: { ...texts.label, height: 24, textAlign: 'center', color: c.muted },
  chosen: { backgroundColor: c.lime },
  chosenText: texts.onLime,
  grid: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  choice: {
    flexGrow: 1,
    flexBasis: '28%',
    minHeight: 48,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 14,
    backgroundColor: c.surfaceAlt,
  },
  narrow: { flexBasis: '16%' },
}));
