import { useState } from 'react';
import { Text, TextInput, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { IconButton } from '@/core/ui/IconButton';
import { texts } from '@/core/ui/texts';
import { frequencyLabel } from '@/domain/schedule';
import { venezuelaTime } from '@/domain/venezuelaTime';
import { TextLink } from '@/passenger/kit/TextLink';
import { RideHeader } from '@/passenger/ride/kit/RideHeader';
import { RideSection } from '@/passenger/ride/kit/RideSection';

import type { Wizard } from '../useWizard';
import { adjustTime, countOf, datesOf, frequenciesOf } from '../wishes';
import { Days } from './Days';
import { Toggle } from './Toggle';

interface Props {
  wizard: Wizard;
}

const QUICK_TIMES = ['06:30', '07:00', '12:00', '17:00'];

export function TimeStep({ wizard }: Props) {
  const { styles, colors } = useThemed(sheet);
  const { wishes, rules, busy, change } = wizard;
  return (
    <>
      <RideHeader title="¿Cuándo quieres viajar?" />
      <RideSection title="Fecha de recogida" icon="calendar-outline">
        <Days wizard={wizard} />
      </RideSection>
      <RideSection title="Hora de recogida · Venezuela" icon="time-outline">
        <View style={styles.row}>
          <IconButton
            icon="remove"
            label="Restar 15 minutos"
            disabled={busy}
            onPress={() => change({ time: adjustTime(wishes.time, -15) })}
          />
          <TextInput
            accessibilityLabel="Hora de recogida en formato 24 horas"
            placeholder="06:30"
            placeholderTextColor={colors.muted}
            selectTextOnFocus
            maxLength={5}
            editable={!busy}
            value={wishes.time}
            onChangeText={(time) => change({ time })}
            style={styles.field}
          />
          <IconButton
            icon="add"
            label="Sumar 15 minutos"
            disabled={busy}
            onPress={() => change({ time: adjustTime(wishes.time, 15) })}
          />
        </View>
        <View style={styles.row}>
          {QUICK_TIMES.map((time) => (
            <Toggle
              key={time}
              fills
              label={time}
              isOn={time === wishes.time}
              disabled={busy}
              onPress={() => change({ time })}
            />
          ))}
        </View>
      </RideSection>
      <RideSection title="Repetir viaje" icon="repeat">
        <View accessibilityRole="radiogroup" style={[styles.row, styles.wrap]}>
          {frequenciesOf(rules).map((frequency) => (
            <Toggle
              key={frequency}
              label={frequencyLabel[frequency]}
              isOn={frequency === wishes.frequency}
              disabled={busy}
              onPress={() => change({ frequency })}
            />
          ))}
        </View>
        {wishes.frequency === 'CUSTOM_WEEKLY' && <Weekdays wizard={wizard} />}
        {wishes.frequency !== 'ONCE' && <Series wizard={wizard} />}
      </RideSection>
    </>
  );
}

const WEEKDAYS = [
  { day: 1, label: 'L', name: 'Lunes' },
  { day: 2, label: 'M', name: 'Martes' },
  { day: 3, label: 'X', name: 'Miércoles' },
  { day: 4, label: 'J', name: 'Jueves' },
  { day: 5, label: 'V', name: 'Viernes' },
  { day: 6, label: 'S', name: 'Sábado' },
  { day: 0, label: 'D', name: 'Domingo' },
];

function Weekdays({ wizard: { wishes, busy, change } }: Props) {
  const { styles } = useThemed(sheet);
  const { weekdays } = wishes;
  return (
    <>
      <Text style={styles.label}>Días de la semana</Text>
      <View style={styles.row}>
        {WEEKDAYS.map(({ day, label, name }) => {
          const isOn = weekdays.includes(day);
          const others = weekdays.filter((each) => each !== day);
          return (
            <Toggle
              key={day}
              fills
              isSwitch
              label={label}
              name={name}
              isOn={isOn}
              disabled={busy}
              onPress={() => change({ weekdays: isOn ? others : [...weekdays, day] })}
            />
          );
        })}
      </View>
      <Text style={styles.note}>La primera fecha debe estar entre los días seleccionados.</Text>
    </>
  );
}

const HELP = {
  ONCE: '',
  DAILY: 'Se repite todos los días.',
  WEEKLY: 'Se repite el mismo día de cada semana.',
  MONTHLY: 'Si un mes no tiene ese día, se usa su último día.',
  CUSTOM_WEEKLY: 'Se repite en los días seleccionados.',
};

function Series({ wizard }: Props) {
  const { styles } = useThemed(sheet);
  const { wishes, rules, busy, change } = wizard;
  const count = countOf(wishes);
  const most = rules?.maxOccurrences ?? 30;
  return (
    <>
      <Text style={styles.label}>Cantidad de viajes (incluye el primero)</Text>
      <View style={styles.row}>
        <IconButton
          icon="remove"
          label="Quitar un viaje"
          disabled={busy || count <= 2}
          onPress={() => change({ count: String(Math.max(2, count - 1)) })}
        />
        <TextInput
          accessibilityLabel="Cantidad de viajes"
          keyboardType="number-pad"
          selectTextOnFocus
          maxLength={2}
          editable={!busy}
          value={wishes.count}
          onChangeText={(text) => change({ count: text.replace(/\D/g, '') })}
          style={styles.field}
        />
        <IconButton
          icon="add"
          label="Añadir un viaje"
          disabled={busy || count >= most}
          onPress={() => change({ count: String(Math.min(most, (count || 2) + 1)) })}
        />
      </View>
      <Text style={styles.note}>
        De 2 a {most} reservas en un máximo de {rules?.maxHorizonDays ?? 180} días.{' '}
        {HELP[wishes.frequency]} Cada viaje se confirma por separado.
      </Text>
      <SeriesDates wizard={wizard} />
    </>
  );
}

const SHOWN = 3;

function SeriesDates({ wizard: { wishes, rules, now } }: Props) {
  const { styles } = useThemed(sheet);
  const [showsAll, setShowsAll] = useState(false);
  let dates: string[] = [];
  try {
    dates = datesOf(wishes, rules, now);
  } catch {
    return <Text style={styles.error}>Revisa fecha, hora y cantidad de viajes.</Text>;
  }
  return (
    <View>
      <Text style={styles.label}>Fechas de la serie</Text>
      {dates.slice(0, showsAll ? undefined : SHOWN).map((date) => (
        <Text key={date} style={styles.date}>
          {venezuelaTime(date)}
        </Text>
      ))}
      {dates.length > SHOWN && (
        <TextLink
          kind="button"
          label={showsAll ? 'Mostrar menos' : `Ver las ${dates.length} fechas`}
          onPress={() => setShowsAll(!showsAll)}
        />
      )}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  row: { flexDirection: 'row', alignItems: 'center', gap: 7 },
  wrap: { flexWrap: 'wrap' },
  field: {
    flex: 1,
    minWidth: 0,
    height: 46,
    borderWidth: 1,
    borderRadius: 12,
    borderColor: c.line,
    backgroundColor: c.surfaceAlt,
    fontFamily: fonts.black,
    fontSize: 20,
    textAlign: 'center',
    color: c.text,
  },
  label: { ...texts.label, color: c.text },
  note: { ...texts.note, lineHeight: 17, color: c.muted },
  date: { ...texts.body, lineHeight: 20, color: c.text },
  error: { ...texts.body, color: c.danger },
}));
