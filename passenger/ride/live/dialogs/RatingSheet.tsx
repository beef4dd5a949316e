import { Text, TextInput, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { Button } from '@/core/ui/Button';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { Sheet } from '@/core/ui/Sheet';
import { plural } from '@/domain/plural';

import { rideStage } from '../figures';
import { useRide, useRideActions } from '../rideContext';

export function RatingSheet() {
  const { styles, colors } = useThemed(sheet);
  const { closeRating, submitRating, rate, comment: write } = useRideActions();
  const isOpen = useRide(
    (state) =>
      state.dialogs.includes('rating') &&
      rideStage(state) === 'COMPLETED' &&
      // It may have been rated on another phone.
      !state.ride?.driverRating,
  );
  const rating = useRide((state) => state.rating);
  const comment = useRide((state) => state.comment);
  const isSending = useRide(({ isSendingRating }) => isSendingRating);
  const message = useRide((state) => state.message);
  return (
    <Sheet
      open={isOpen}
      eyebrow="CALIFICA TU VIAJE"
      title="¿Cómo estuvo tu conductor?"
      caption="Tu calificación ayuda a mantener una comunidad Kelto segura y confiable."
      busy={isSending}
      onClose={() => !isSending && closeRating()}
    >
      <View accessibilityRole="radiogroup" style={styles.stars}>
        {[1, 2, 3, 4, 5].map((stars) => (
          <Press
            key={stars}
            accessibilityRole="radio"
            accessibilityLabel={`${stars} estrella${plural(stars)}`}
            aria-checked={stars === rating}
            disabled={isSending}
            onPress={() => rate(stars)}
            style={styles.star}
          >
            <Icon
              name={stars <= rating ? 'star' : 'star-outline'}
              size={34}
              color={stars <= rating ? colors.warning : colors.muted}
            />
          </Press>
        ))}
      </View>
      <TextInput
        accessibilityLabel="Comentario opcional"
        placeholder="Comentario opcional"
        placeholderTextColor={colors.muted}
        value={comment}
        onChangeText={write}
        maxLength={300}
        multiline
        style={styles.field}
      />
      {!!message && (
        <Text {...ANNOUNCED_ERROR} style={styles.error}>
          {message}
        </Text>
      )}
      <Button
        label="Enviar calificación"
        icon="arrow-forward"
        iconSide="after"
        loading={isSending}
        onPress={() => void submitRating()}
      />
      <Button kind="quiet" label="Ahora no" disabled={isSending} onPress={closeRating} />
    </Sheet>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  stars: { flexDirection: 'row', justifyContent: 'center', gap: 4 },
  star: { width: 48, height: 48, alignItems: 'center', justifyContent: 'center' },
  field: {
    minHeight: 84,
    padding: 12,
    borderWidth: 1,
    borderRadius: 14,
    borderColor: c.line,
    textAlignVertical: 'top',
    fontFamily: fonts.medium,
    fontSize: 14,
    color: c.text,
    backgroundColor: c.surfaceAlt,
  },
  error: { fontFamily: fonts.bold, fontSize: 12.5, color: c.danger },
}));
