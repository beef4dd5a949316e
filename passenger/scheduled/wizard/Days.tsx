import { Text } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { Press } from '@/core/ui/Press';
import { dayInVenezuela } from '@/domain/venezuelaTime';
import { Strip, useInSight } from '@/passenger/kit/Strip';

import type { Wizard } from '../useWizard';

// Written here, since the locale data differs between JavaScript engines.
const SHORT_DAYS = ['dom', 'lun', 'mar', 'mié', 'jue', 'vie', 'sáb'];

/** The width of a day. The one before the chosen day, usually today, stays fully visible. */
const DAY = 68;
const GAP = 7;

/** The days on which a reservation can start. */
export function Days({ wizard }: { wizard: Wizard }) {
  const { styles } = useThemed(sheet);
  const { wishes, rules, busy, now, change } = wizard;
  const days = Array.from({ length: (rules?.maxDays ?? 30) + 1 }, (_, offset) =>
    dayInVenezuela(offset, now),
  );
  return (
    <Strip accessibilityRole="radiogroup" peek={DAY + GAP} contentContainerStyle={styles.days}>
      {days.map((date, offset) => (
        <Day
          key={date}
          date={date}
          name={['Hoy', 'Mañana'][offset]}
          isChosen={date === wishes.date}
          disabled={busy}
          onPress={() => change({ date })}
        />
      ))}
    </Strip>
  );
}

interface DayProps {
  date: string;
  /** "Hoy" or "Mañana", in place of the weekday. */
  name?: string;
  isChosen: boolean;
  disabled: boolean;
  onPress: () => void;
}

function Day({ date, name, isChosen, disabled, onPress }: DayProps) {
  const { styles } = useThemed(sheet);
  const [year = '', month = '', day = ''] = date.split('-');
  const title = name ?? SHORT_DAYS[new Date(date).getUTCDay()] ?? '';
  return (
    <Press
      accessibilityRole="radio"
      accessibilityLabel={`${title} ${day}/${month}/${year}`}
      aria-checked={isChosen}
      disabled={disabled}
      onLayout={useInSight(isChosen)}
      onPress={onPress}
      style={[styles.day, isChosen && styles.chosen]}
    >
      <Text style={[styles.small, isChosen && styles.white]}>{title}</Text>
      <Text style={[styles.number, isChosen && styles.white]}>{day}</Text>
      <Text style={[styles.small, isChosen && styles.white]}>
        {month}/{year}
      </Text>
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  days: { gap: GAP },
  day: {
    alignItems: 'center',
    justifyContent: 'center',
    minWidth: DAY,
    minHeight: 72,
    paddingHorizontal: 6,
    borderWidth: 1,
    borderRadius: 12,
    borderColor: c.line,
    backgroundColor: c.surfaceAlt,
  },
  chosen: { borderColor: c.blue, backgroundColor: c.brandNavy },
  small: { fontFamily: fonts.medium, fontSize: 11, color: c.muted },
  number: { fontFamily: fonts.black, fontSize: 19, color: c.text },
  white: { color: c.white },
}));
