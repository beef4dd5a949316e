import { useState } from 'react';
import { View } from 'react-native';

import { tell } from '@/core/api/tell';
import { createThemedStyleSheet, useThemed } from '@/core/theme/passengerTheme';
import { Button } from '@/core/ui/Button';

import { ridePath } from '../ridePath';
import { TripAlert, TripCard } from './TripCard';
import {
  amountText,
  type Confirmation,
  expectedTotalCents,
  isArrivalAsked,
  isPaymentAsked,
  newestConfirmation,
  paymentAnswer,
} from './tripConfirmation';
import { type TripProps, useTripAction } from './useTripAction';
import { useTripQuestion } from './useTripQuestion';

/**
 * Asks the passenger, not only the driver, whether a cash fare has been paid and whether they have
 * arrived.
 */
export function TripConfirmations(props: TripProps) {
  const { ride, refresh } = props;
  const { styles } = useThemed(sheet);
  const askFirst = useTripQuestion();
  const { busy, error, perform } = useTripAction(props, 'No pudimos registrar tu respuesta.');
  const [answered, setAnswered] = useState<Confirmation | null>(null);
  const asksPayment = isPaymentAsked(ride);
  const asksArrival = isArrivalAsked(ride);
  if (ride.demo || (!asksPayment && !asksArrival)) return null;

  const send = (kind: 'PAYMENT' | 'ARRIVAL', answer: boolean) => () =>
    void perform(
      async () => {
        const body = { kind, answer, expectedTotalCents: expectedTotalCents(ride) };
        const path = ridePath(ride.id, 'trip-confirmation');
        setAnswered(await tell<Confirmation>(path, body, { once: true }));
        await refresh().catch(() => undefined);
      },
      (now) => {
        const known = newestConfirmation(now, null);
        return kind === 'ARRIVAL' ? Boolean(known.arrival) : paymentAnswer(now, known) === answer;
      },
    );

  const confirmation = newestConfirmation(ride, answered);
  const hasPaid = paymentAnswer(ride, confirmation);
  const payment = hasPaid ? PAID : { ...ASKED, text: hasPaid === null ? FIRST : AGAIN };
  const hasArrived = Boolean(confirmation.arrival);
  const isOver = ride.status === 'COMPLETED';
  const arrival = hasArrived ? ARRIVED : isOver ? AT_THE_END : ABOARD;

  const askArrival = () =>
    askFirst('Confirmar llegada', '¿Todas las personas de tu reserva ya bajaron?', [
      { text: 'Todavía no', style: 'cancel' },
      { text: 'Sí, ya llegamos', onPress: send('ARRIVAL', true) },
    ]);

  return (
    <View style={styles.both}>
      {asksPayment && (
        <TripCard
          icon="cash-outline"
          title={payment.title}
          text={`${amountText(ride)} · ${payment.text}`}
        >
          <View style={styles.buttons}>
            {hasPaid ? (
              <Button
                kind="quiet"
                label="Corregir respuesta"
                disabled={busy}
                onPress={send('PAYMENT', false)}
                style={styles.button}
              />
            ) : (
              <Button
                label="Ya pagué"
                disabled={busy}
                onPress={send('PAYMENT', true)}
                style={styles.button}
              />
            )}
            {hasPaid === null && (
              <Button
                kind="quiet"
                label="Aún no"
                disabled={busy}
                onPress={send('PAYMENT', false)}
                style={styles.button}
              />
            )}
          </View>
        </TripCard>
      )}
      {asksArrival && (
        <TripCard
          icon={hasArrived ? 'checkmark' : 'flag-outline'}
          tone={hasArrived ? 'done' : undefined}
          // The card appears as soon as the passenger is aboard. Don't announce it then, since it
          // asks whether they have got off.
          isQuiet={arrival === ABOARD}
          title={arrival.title}
          text={arrival.text}
        >
          {!hasArrived && (
            <Button kind="quiet" label="Sí, ya llegué" disabled={busy} onPress={askArrival} />
          )}
        </TripCard>
      )}
      {!!error && <TripAlert isFailure text={error} />}
    </View>
  );
}

const PAID = {
  title: 'Avisaste que pagaste',
  text: 'El conductor debe confirmar la recepción.',
};
const ASKED = { title: '¿Ya realizaste el pago?' };
const FIRST = 'Paga al conductor antes de bajar.';
const AGAIN = 'Recuerda pagar antes de retirarte.';

const ARRIVED = { title: 'Llegada informada', text: 'Gracias por confirmar.' };
const AT_THE_END = {
  title: '¿Ya llegaste a tu destino?',
  text: 'Confirma tu llegada cuando estés seguro.',
};
const ABOARD = {
  title: '¿Ya llegaste a tu punto de bajada?',
  text: 'Confirma solamente después de bajar del vehículo.',
};

const sheet = createThemedStyleSheet(() => ({
  both: { gap: 10 },
  buttons: { flexDirection: 'row', gap: 8 },
  button: { flex: 1 },
}));
