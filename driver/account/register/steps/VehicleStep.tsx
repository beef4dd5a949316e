import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { Card } from '@/core/ui/Card';
import { Icon } from '@/core/ui/Icon';
import { IconButton } from '@/core/ui/IconButton';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

import { Field, FieldLabel, Intro } from '../fields';
import { seatsOf } from '../form';
import { PhotoCard, PhotoGrid } from '../PhotoCard';
import type { ApplicationFormState } from '../useApplicationForm';

const PHOTOS = [
  ['VEHICLE_FRONT', 'Frontal'],
  ['VEHICLE_SIDE', 'Lateral'],
  ['VEHICLE_BACK', 'Posterior'],
  ['VEHICLE_PLATE', 'Placa'],
] as const;

const ANSWERS = [
  ['YES', 'Sí', 'Sí tiene aire acondicionado'],
  ['NO', 'No', 'No tiene aire acondicionado'],
] as const;

export function VehicleStep(state: ApplicationFormState) {
  const { styles, colors } = useThemed(sheet);
  const { form, field, change, choose, photo } = state;
  const seats = seatsOf(form);
  const stepTo = (count: number) => change({ capacity: String(count) });
  return (
    <>
      <Intro
        icon="car-sport-outline"
        title="Tu vehículo"
        text="Registra la unidad con la que prestarás el servicio."
      />
      <View style={styles.pair}>
        <Field icon="car-outline" placeholder="Marca" {...field('make')} style={styles.half} />
        <Field
          icon="pricetag-outline"
          placeholder="Modelo"
          {...field('model')}
          style={styles.half}
        />
      </View>
      <View style={styles.pair}>
        <Field
          icon="calendar-number-outline"
          placeholder="Año"
          keyboardType="number-pad"
          value={form.year}
          onChangeText={(year) => change({ year: year.replace(/\D/g, '') })}
          style={styles.half}
        />
        <Field
          icon="color-palette-outline"
          placeholder="Color"
          {...field('color')}
          style={styles.half}
        />
      </View>
      <Field
        icon="keypad-outline"
        placeholder="Placa"
        autoCapitalize="characters"
        autoCorrect={false}
        {...field('plate')}
      />
      <Card style={styles.line}>
        <View style={styles.words}>
          <FieldLabel text="PUESTOS PARA PASAJEROS" />
          <Text style={styles.note}>No cuentes el puesto del conductor.</Text>
        </View>
        <IconButton
          icon="remove"
          label="Un puesto menos"
          disabled={seats === 1}
          onPress={() => stepTo(seats - 1)}
        />
        <Text accessibilityLiveRegion="polite" style={styles.seats}>
          {seats}
        </Text>
        <IconButton
          icon="add"
          label="Un puesto más"
          disabled={seats === 8}
          onPress={() => stepTo(seats + 1)}
        />
      </Card>
      <Card style={styles.line}>
        <Icon name="snow-outline" size={21} color={colors.tealDark} />
        <Text maxFontSizeMultiplier={1.2} style={[styles.words, styles.question]}>
          ¿Tiene aire acondicionado?
        </Text>
        {ANSWERS.map(([value, label, name]) => {
          const isChosen = form.airConditioning === value;
          return (
            <Press
              key={value}
              accessibilityRole="radio"
              accessibilityLabel={name}
              aria-checked={isChosen}
              onPress={() => choose({ airConditioning: value })}
              style={[styles.answer, isChosen && styles.chosen]}
            >
              <Text style={[styles.answerText, isChosen && styles.chosenText]}>{label}</Text>
            </Press>
          );
        })}
      </Card>
      <FieldLabel text="FOTOS DEL VEHÍCULO" />
      <PhotoGrid>
        {PHOTOS.map(([kind, title]) => (
          <PhotoCard key={kind} compact title={title} {...photo(kind)} />
        ))}
      </PhotoGrid>
    </>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  pair: { flexDirection: 'row', gap: 10 },
  half: { flex: 1, minWidth: 0 },
  line: { flexDirection: 'row', alignItems: 'center', gap: 10, padding: 13 },
  words: { flex: 1, minWidth: 0, gap: 3 },
  note: { ...texts.note, color: c.muted },
  seats: {
    minWidth: 26,
    fontFamily: fonts.black,
    fontSize: 22,
    textAlign: 'center',
    color: c.text,
  },
  question: { ...texts.strong, color: c.text },
  answer: {
    minWidth: 52,
    minHeight: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderRadius: 14,
    borderColor: c.line,
    backgroundColor: c.surfaceAlt,
  },
  answerText: { ...texts.strong, color: c.text },
  chosen: { borderColor: c.lime, backgroundColor: c.lime },
  chosenText: texts.onLime,
}));
