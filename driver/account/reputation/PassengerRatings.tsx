import { useRef } from 'react';
import { Text, TextInput, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { bordered } from '@/core/ui/bordered';
import { Button } from '@/core/ui/Button';
import { Card } from '@/core/ui/Card';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';

import type { PassengerRating, PendingPassengerRating } from './useReputation';

interface PendingProps {
  pending: readonly PendingPassengerRating[];
  onSelect: (id: string) => void;
}

/** Passengers that the driver hasn't rated yet. */
export function PendingRatings({ pending, onSelect }: PendingProps) {
  const { styles, colors } = useThemed(sheet);
  return pending.map(({ id, passengerName, destinationLabel }) => (
    <Press key={id} onPress={() => onSelect(id)} style={styles.row}>
      <Icon name="person-circle-outline" size={30} color={colors.tealDark} />
      <View style={styles.fill}>
        <Text numberOfLines={1} style={styles.strong}>
          {passengerName}
        </Text>
        <Text numberOfLines={1} style={styles.note}>
          {destinationLabel || 'Viaje completado'}
        </Text>
      </View>
      <Icon name="chevron-forward" size={18} color={colors.muted} />
    </Press>
  ));
}

interface FormProps extends PassengerRating {
  passenger: PendingPassengerRating;
  /**
   * Gets the form's distance from the top of the page, to scroll to it: the list above may be long.
   */
  onAppear: (y: number) => void;
}

export function RatingForm({ passenger, stars, comment, busy, onAppear, ...form }: FormProps) {
  const { styles, colors } = useThemed(sheet);
  const hasAppeared = useRef(false);
  return (
    <Card
      onLayout={({ nativeEvent: { layout } }) => {
        if (!hasAppeared.current) onAppear(layout.y);
        hasAppeared.current = true;
      }}
      style={styles.form}
    >
      <Text accessibilityRole="header" style={styles.title}>
        {`Calificar a ${passenger.passengerName}`}
      </Text>
      <View style={styles.stars}>
        {[1, 2, 3, 4, 5].map((star) => (
          <Press
            key={star}
            accessibilityLabel={`${star} estrellas`}
            aria-selected={star === stars}
            onPress={() => form.setStars(star)}
            style={styles.star}
          >
            <Icon name={star <= stars ? 'star' : 'star-outline'} size={32} color={colors.warning} />
          </Press>
        ))}
      </View>
      <TextInput
        accessibilityLabel="Comentario opcional"
        placeholder="Comentario opcional"
        placeholderTextColor={colors.muted}
        maxLength={500}
        value={comment}
        onChangeText={form.setComment}
        style={styles.input}
      />
      <View style={styles.buttons}>
        <Button kind="quiet" label="Cancelar" disabled={busy} onPress={() => form.select(null)} />
        <Button
          label="Enviar calificación"
          loading={busy}
          onPress={() => void form.submitRating()}
          style={styles.main}
        />
      </View>
    </Card>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  fill: { flex: 1, minWidth: 0 },
  row: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 11,
    minHeight: 60,
    paddingHorizontal: 13,
    paddingVertical: 9,
    borderRadius: 16,
  },
  strong: { ...texts.strong, color: c.text },
  note: { ...texts.note, color: c.muted },
  form: { gap: 13 },
  title: { ...texts.section, color: c.text },
  stars: { flexDirection: 'row', justifyContent: 'center', gap: 4 },
  star: { width: 48, height: 48, alignItems: 'center', justifyContent: 'center' },
  input: {
    ...texts.body,
    minHeight: 50,
    paddingHorizontal: 14,
    borderWidth: 1,
    borderRadius: 14,
    borderColor: c.line,
    fontSize: 15,
    color: c.text,
    backgroundColor: c.surfaceAlt,
  },
  // With a large font, the buttons wrap onto two rows.
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 9 },
  main: { flexGrow: 1 },
}));
