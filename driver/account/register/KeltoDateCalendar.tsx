import { useState } from 'react';
import { ScrollView, Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { IconButton } from '@/core/ui/IconButton';
import { Press } from '@/core/ui/Press';
import { PickerDialog } from '@/core/ui/SearchPicker';
import { texts } from '@/core/ui/texts';

import { type DateKind, decadeOf, limitsOf, MONTHS, movedMonth, openingMonth } from './calendar';
import { Days, LARGEST, Months, Years } from './calendarViews';
import { toIsoDate } from './dates';
import { PickerHead } from './PickerHead';

interface Props {
  title: string;
  value: string;
  kind: DateKind;
  onClose: () => void;
  /** The caller closes the calendar. */
  onSelect: (day: string) => void;
}

const HINTS: Record<DateKind, string> = {
  birthDate: 'Selecciona el año, mes y día. Debes ser mayor de edad.',
  licenseExpiresAt: 'Selecciona la fecha de vencimiento de tu licencia.',
};

/** Lets the applicant choose a day from a month grid, and jump to another month or year. */
export function KeltoDateCalendar({ title, value, kind, onClose, onSelect }: Props) {
  const { styles } = useThemed(sheet);
  const [limits] = useState(() => limitsOf(kind));
  const [shown, setShown] = useState(() => openingMonth(kind, value));
  const [decade, setDecade] = useState(() => decadeOf(shown.year));
  const [view, setView] = useState<'days' | 'months' | 'years'>('days');
  return (
    <PickerDialog visible title={title} closeLabel="Cerrar calendario" onClose={onClose}>
      <PickerHead eyebrow="CALENDARIO" title={title} onClose={onClose} />
      <ScrollView
        keyboardShouldPersistTaps="handled"
        style={styles.scroll}
        contentContainerStyle={styles.panel}
      >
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
          <Days shown={shown} limits={limits} chosen={toIsoDate(value)} onSelect={onSelect} />
        )}
        {view === 'months' && (
          <Months
            shown={shown}
            onSelect={(month) => {
              setShown({ ...shown, month });
              setView('days');
            }}
          />
        )}
        {view === 'years' && (
          <Years
            shown={shown}
            limits={limits}
            decade={decade}
            onDecade={setDecade}
            onSelect={(year) => {
              setShown({ ...shown, year });
              setView('months');
            }}
          />
        )}
        <Text style={styles.hint}>{HINTS[kind]}</Text>
      </ScrollView>
    </PickerDialog>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  scroll: { flexShrink: 1 },
  panel: { gap: 12, padding: 16, paddingTop: 0 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  strong: { ...texts.strong, fontSize: 15, color: c.text },
  part: {
    flexGrow: 1,
    minHeight: 44,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 6,
    borderRadius: 14,
    backgroundColor: c.surfaceAlt,
  },
  hint: { ...texts.note, lineHeight: 17, color: c.muted },
}));
