import { useState } from 'react';
import { ScrollView, Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { IconButton } from '@/core/ui/IconButton';
import { Press } from '@/core/ui/Press';
import { PickerDialog } from '@/core/ui/SearchPicker';
import { texts } from '@/core/ui/texts';

import {
  type DateKind,
  decadeOf,
  isWithin,
  isYearWithin,
  limitsOf,
  MONTHS,
  movedDecade,
  movedMonth,
  openingMonth,
  weeksOf,
} from './calendar';
import { isoDay, toIsoDate } from './dates';
import { PickerHead } from './PickerHead';

interface Props {
  title: string;
  value: string;
  kind: DateKind;
  onClose: () => void;
  /** The caller closes the calendar. */
  onSelect: (day: string) => void;
}

/** Of the letters: seven days and five years stand in a line. */
const LARGEST = 1.3;

const WEEKDAYS = ['L', 'M', 'M', 'J', 'V', 'S', 'D'];

const HINTS: Record<DateKind, string> = {
  birthDate: 'Selecciona el año, mes y día. Debes ser mayor de edad.',
  licenseExpiresAt: 'Selecciona la fecha de vencimiento de tu licencia.',
};

/** A day of a month grid, with quick ways to another month and another year. */
export function KeltoDateCalendar({ title, value, kind, onClose, onSelect }: Props) {
  const { styles } = useThemed(sheet);
  const [limits] = useState(() => limitsOf(kind));
  const [shown, setShown] = useState(() => openingMonth(kind, value));
  const [view, setView] = useState<'days' | 'months' | 'years'>('days');
  const [decade, setDecade] = useState(() => decadeOf(shown.year));
  const chosen = toIsoDate(value);

  const years = Array.from({ length: 10 }, (_, index) => decade + index);
  return (
    <PickerDialog visible title={title} closeLabel="Cerrar calendario" onClose={onClose}>
      <PickerHead eyebrow="CALENDARIO" title={title} onClose={onClose} />
      <ScrollView style={styles.scroll} contentContainerStyle={styles.panel}>
        <View style={styles.row}>
          <IconButton
            icon="chevron-back"
            label="Mes anterior"
            onPress={() => setShown(movedMonth(shown, -1, limits))}
          />
          <Press
            aria-expanded={view === 'months'}
            onPress={() => setView('months')}
            style={styles.part}
          >
            <Text maxFontSizeMultiplier={LARGEST} style={styles.strong}>
              {MONTHS[shown.month]}
            </Text>
          </Press>
          <Press
            aria-expanded={view === 'years'}
            onPress={() => {
              setDecade(decadeOf(shown.year));
              setView('years');
            }}
            style={styles.part}
          >
            <Text maxFontSizeMultiplier={LARGEST} style={styles.strong}>
              {shown.year}
            </Text>
          </Press>
          <IconButton
            icon="chevron-forward"
            label="Mes siguiente"
            onPress={() => setShown(movedMonth(shown, 1, limits))}
          />
        </View>

        {view === 'days' && (
          <View>
            <View aria-hidden style={styles.week}>
              {WEEKDAYS.map((initial, index) => (
                <Text
                  key={index}
                  maxFontSizeMultiplier={LARGEST}
                  style={[styles.cell, styles.weekday]}
                >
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
                        style={[styles.day, isChosen && styles.chosenText]}
                      >
                        {day}
                      </Text>
                    </Press>
                  );
                })}
              </View>
            ))}
          </View>
        )}

        {view === 'months' && (
          <View style={styles.grid}>
            {MONTHS.map((name, month) => (
              <Choice
                key={name}
                label={name.slice(0, 3)}
                isChosen={month === shown.month}
                onPress={() => {
                  setShown({ ...shown, month });
                  setView('days');
                }}
              />
            ))}
          </View>
        )}

        {view === 'years' && (
          <>
            <View style={styles.row}>
              <IconButton
                icon="chevron-back"
                label="Década anterior"
                onPress={() => setDecade(movedDecade(decade, -1, limits))}
              />
              <Text maxFontSizeMultiplier={LARGEST} style={[styles.strong, styles.decade]}>
                {`${decade} – ${decade + 9}`}
              </Text>
              <IconButton
                icon="chevron-forward"
                label="Década siguiente"
                onPress={() => setDecade(movedDecade(decade, 1, limits))}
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
                  onPress={() => {
                    setShown({ ...shown, year });
                    setView('months');
                  }}
                />
              ))}
            </View>
          </>
        )}
        <Text style={styles.hint}>{HINTS[kind]}</Text>
      </ScrollView>
    </PickerDialog>
  );
}

interface ChoiceProps {
  label: string;
  isChosen: boolean;
  /** Five in a row, in place of three. */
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
  scroll: { flexShrink: 1 },
  panel: { gap: 12, padding: 16, paddingTop: 0 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  strong: { ...texts.strong, fontSize: 15, color: c.text },
  part: {
    flexGrow: 1,
    paddingHorizontal: 6,
    minHeight: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 14,
    backgroundColor: c.surfaceAlt,
  },
  decade: { flex: 1, textAlign: 'center' },
  week: { flexDirection: 'row' },
  cell: { flex: 1, height: 42, alignItems: 'center', justifyContent: 'center', borderRadius: 12 },
  weekday: { ...texts.label, height: 24, textAlign: 'center', color: c.muted },
  day: { ...texts.strong, fontSize: 15, color: c.text },
  chosen: { backgroundColor: c.lime },
  chosenText: { color: c.onLime },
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
  hint: { ...texts.note, lineHeight: 17, color: c.muted },
}));
