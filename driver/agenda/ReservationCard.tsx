/*
 * Draws one reservation as a card, whether it is the driver's own or an offer they may take.
 * `mine` and `status` together decide what is shown: places or only the city, and which buttons,
 * if any. The wording of price, status and terms comes from `agendaRules`. Actions go through the
 * shared `agenda`, whose `busy` disables the buttons on all cards at once, so a second action
 * can't be started from another card in the meantime.
 */
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { Button } from '@/core/ui/Button';
import { Card } from '@/core/ui/Card';
import { Icon } from '@/core/ui/Icon';
import { platformAlert } from '@/core/ui/platformAlert';
import { texts } from '@/core/ui/texts';
import type { DriverReservation } from '@/domain/reservations';
import { venezuelaTime } from '@/domain/venezuelaTime';

import { priceOf, statusText, termsOf } from './agendaRules';
import type { DriverAgenda } from './useDriverAgenda';

interface Props {
  ride: DriverReservation;
  /**
   * The whole agenda is passed down, so that the offer and the commitment can each take the
   * actions they need from it.
   */
  agenda: DriverAgenda;
}

export function ReservationCard({ ride, agenda }: Props) {
  const { styles, colors } = useThemed(sheet);
  const { status, mine } = ride;
  const [figure, caption] = priceOf(ride);
  // The tone colours only the dot beside the status text. Any status other than these two and
  // PENDING gets green, including one that is added later.
  const isOver = status === 'CANCELLED' || status === 'EXPIRED';
  const tone = isOver ? colors.muted : status === 'PENDING' ? colors.warning : colors.green;
  // A reservation may have no unit yet. Dropping the missing plate before joining avoids a
  // separator at the end: 4 places and 25 minutes give "4 puestos · 25 min est.".
  const meta = [
    `${ride.partySize} puestos`,
    `${ride.durationMinutes} min est.`,
    ride.unit?.plate,
  ].filter(Boolean);
  // Exact places appear only on the driver's own rides; an offer shows the city and says that the
  // points follow after accepting. The lines from `termsOf` serve as their own keys, so they must
  // differ within one ride. Finished rides match neither condition at the end and get no buttons.
  return (
    <Card style={styles.card}>
      <View style={styles.row}>
        <Icon name="calendar-outline" size={20} color={colors.blueText} />
        <View style={styles.fill}>
          <Text style={styles.time}>{venezuelaTime(ride.scheduledAt)}</Text>
          <View style={styles.state}>
            <View style={[styles.dot, { backgroundColor: tone }]} />
            <Text style={styles.note}>{statusText(ride)}</Text>
          </View>
        </View>
        <View style={styles.price}>
          <Text style={styles.figure}>{figure}</Text>
          <Text style={styles.small}>{caption}</Text>
        </View>
      </View>
      <View style={styles.line} />
      {mine ? (
        <>
          <Place color={colors.blue} label={ride.originLabel || 'Recogida'} />
          <Place color={colors.green} label={ride.destinationLabel || 'Destino'} />
        </>
      ) : (
        <View>
          <Text style={styles.place}>{ride.city} · trayecto compatible</Text>
          <Text style={styles.note}>Puntos exactos después de aceptar.</Text>
        </View>
      )}
      {!!ride.trayecto && <Text style={styles.note}>Trayecto {ride.trayecto}</Text>}
      <Text style={styles.strong}>{meta.join(' · ')}</Text>
      <View>
        {termsOf(ride).map((line) => (
          <Text key={line} style={styles.terms}>
            {line}
          </Text>
        ))}
      </View>
      {!mine && status === 'PENDING' && <Offer ride={ride} agenda={agenda} />}
      {mine && status === 'ACCEPTED' && <Commitment ride={ride} agenda={agenda} />}
    </Card>
  );
}

function Place({ color, label }: { color: string; label: string }) {
  const { styles } = useThemed(sheet);
  return (
    <View style={styles.row}>
      <View style={[styles.dot, { backgroundColor: color }]} />
      <Text numberOfLines={2} style={[styles.fill, styles.place]}>
        {label}
      </Text>
    </View>
  );
}

/**
 * Without an `onPress`, this button just closes the alert. `as const` keeps the style as the
 * literal 'cancel', which a plain string type wouldn't satisfy.
 */
const BACK = { text: 'Volver', style: 'cancel' } as const;

function Offer({ ride, agenda: { unit, busy, accept } }: Props) {
  // `unit` is undefined when the driver has none available, and then nothing fits. An exact match
  // is enough: 5 places take a party of 5, while 4 don't.
  const fits = unit !== undefined && unit.capacity >= ride.partySize;
  // Nothing is sent until the driver answers "Aceptar". The result isn't awaited here, because a
  // refusal is shown by the screen through the agenda's message.
  const ask = () =>
    platformAlert(
      'Aceptar reserva',
      'Confirma que puedes cubrir ese origen, destino y horario con la unidad seleccionada.',
      [BACK, { text: 'Aceptar', onPress: () => void accept(ride) }],
    );
  return <Button icon="checkmark" label="Aceptar horario" disabled={busy || !fits} onPress={ask} />;
}

/**
 * Confirming is sent at once, while releasing asks first, because it takes the ride away from the
 * driver and notifies the passenger. The card doesn't work out the one-hour window itself but
 * relies on `canConfirm`. Once `driverConfirmedAt` is set, the confirm button disappears and the
 * driver's mark changes.
 */
function Commitment({ ride, agenda: { busy, confirm, release } }: Props) {
  const { styles } = useThemed(sheet);
  const ask = () =>
    platformAlert(
      'Liberar viaje',
      'El pasajero recibirá un aviso y la reserva podrá volver a quedar pendiente.',
      [BACK, { text: 'Liberar', style: 'destructive', onPress: () => release(ride) }],
    );
  return (
    <>
      <View style={styles.attendance}>
        <Text style={styles.small}>Asistencia · desde 1 hora antes</Text>
        <View style={styles.marks}>
          <Mark who="Tú" isThere={Boolean(ride.driverConfirmedAt)} />
          <Mark who="Pasajero" isThere={Boolean(ride.passengerConfirmedAt)} />
        </View>
      </View>
      {ride.canConfirm && !ride.driverConfirmedAt && (
        <Button
          icon="checkmark-circle-outline"
          label="Confirmar mi asistencia"
          disabled={busy}
          onPress={() => confirm(ride)}
        />
      )}
      <Button
        kind="quiet"
        icon="exit-outline"
        label="Liberar compromiso"
        disabled={busy}
        onPress={ask}
      />
    </>
  );
}

/**
 * The icon's shape and the word change along with the colour, so the state can be read without
 * telling the colours apart.
 */
function Mark({ who, isThere }: { who: string; isThere: boolean }) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View style={styles.state}>
      <Icon
        name={isThere ? 'checkmark-circle' : 'time-outline'}
        size={16}
        color={isThere ? colors.green : colors.muted}
      />
      <Text style={styles.note}>
        {who}: {isThere ? 'confirmada' : 'pendiente'}
      </Text>
    </View>
  );
}

/**
 * `marks` may wrap, so with large letters the passenger's mark goes below the driver's instead of
 * being cut off. In `terms`, the line height follows the spread so that it replaces any set by
 * `texts.note`.
 */
const sheet = createThemedStyleSheet((c) => ({
  card: { gap: 9, padding: 13 },
  fill: { flex: 1, minWidth: 0 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  time: { ...texts.strong, color: c.text },
  state: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  dot: { width: 8, height: 8, borderRadius: 4 },
  price: { alignItems: 'flex-end' },
  figure: { fontFamily: fonts.black, fontSize: 18, color: c.text },
  small: { fontFamily: fonts.medium, fontSize: 11, color: c.muted },
  line: { height: 1, backgroundColor: c.line },
  place: { ...texts.strong, color: c.text },
  strong: { ...texts.label, color: c.text },
  note: { ...texts.note, color: c.muted },
  terms: { ...texts.note, lineHeight: 18, color: c.muted },
  attendance: { gap: 5, padding: 10, borderRadius: 11, backgroundColor: c.surfaceAlt },
  marks: { flexDirection: 'row', flexWrap: 'wrap', columnGap: 16, rowGap: 4 },
}));
