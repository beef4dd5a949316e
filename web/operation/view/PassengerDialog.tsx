import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { DialogCard } from '@/core/ui/DialogCard';
import { ProfileAvatar } from '@/core/ui/ProfileAvatar';
import { texts } from '@/core/ui/texts';
import { activeStopNotice, dropoffSignalLabel } from '@/domain/stopNotices';
import {
  isKeltoPaymentSettled,
  isManualKeltoPayment,
  passengerPaymentClaim,
} from '@/domain/tripPayment';
import { DriverStopRequest } from '@/driver/dispatch/cards/DriverStopRequest';
import { isOpenDropoffOf } from '@/driver/journey/figures';
import { electronic, paid } from '@/driver/journey/passengers';
import { keltoPaymentAmount, keltoPaymentLabel, paymentState } from '@/driver/journey/paymentTexts';
import type { OperationPassenger } from '@/driver/journey/readJourney';
import { useTones } from '@/driver/kit/useTones';

import { canAct, isOperable } from '../figures';
import { useActions, useDay } from './context';
import { Box, Button, Note } from './pieces';

/**
 * One passenger: whether they have paid, where they get off, and what the driver can do while the
 * unit stands still.
 */
export function PassengerDialog({ passenger }: { passenger: OperationPassenger }) {
  const { styles } = useThemed(sheet);
  const { closePassenger, closeAnswered, dropAnywhere, collect, refresh } = useActions();
  const unitId = useDay((state) => state.unitId);
  const mayAct = useDay(canAct);
  const ready = useDay(isOperable);
  const { requestId, passengerName, passengerAvatarUrl, seats, status, stopRequest } = passenger;
  const isAboard = status === 'BOARDED';
  const owes =
    isAboard &&
    isManualKeltoPayment(passenger.paymentMethod) &&
    !isKeltoPaymentSettled(passenger.paymentStatus);
  const dropoff = useDay(({ journey }) =>
    isAboard && passenger.flexibleDropoff
      ? journey?.stops.find(isOpenDropoffOf(requestId))
      : undefined,
  );
  const notice = activeStopNotice(stopRequest) ? stopRequest : null;
  const title = notice ? 'Parada solicitada' : 'Detalle del pasajero';
  /**
   * Starts the action before closing this dialog. Otherwise the next passenger's request to get off
   * would open next to its question.
   */
  const closeFor = (action: () => unknown) => () => {
    void action();
    closePassenger();
  };
  const drop = closeFor(() => dropoff && dropAnywhere(requestId, dropoff.id, passengerName));
  return (
    <DialogCard
      title={title}
      onBack={closePassenger}
      onClose={closePassenger}
      closeLabel="Cerrar"
      // For the next passenger, or once a request has been acknowledged, other buttons appear in
      // the same places. `news` makes them ignore touches at first.
      news={`${requestId} ${notice?.status}`}
    >
      <View style={styles.head}>
        <ProfileAvatar name={passengerName} uri={passengerAvatarUrl} size={48} />
        <View style={styles.words}>
          <Text accessibilityRole="header" style={styles.title}>
            {title}
          </Text>
          <Text style={styles.name}>
            {passengerName} · {seats || 1} puesto(s)
          </Text>
        </View>
      </View>
      <Payment passenger={passenger} hasStop={!dropoff} />
      {dropoff && notice && (
        <DriverStopRequest
          compact
          unitId={unitId}
          requestId={requestId}
          notice={notice}
          name={passengerName}
          seats={seats}
          disabled={!mayAct}
          refresh={refresh}
          onDrop={drop}
          onStay={() => closeAnswered(requestId, notice.id)}
        />
      )}
      {dropoff && !notice && (
        <>
          <Note>Bajada libre · {dropoffSignalLabel(passenger.dropoffVerification)}</Note>
          <Button large label="Ya bajó" onPress={drop} />
        </>
      )}
      {owes && (
        <>
          <Note>{passengerPaymentClaim(passenger) || 'Cobro presencial pendiente'}</Note>
          <Button
            large
            icon="wallet"
            label="Confirmar dinero recibido"
            disabled={!ready}
            onPress={closeFor(() => collect(requestId))}
          />
        </>
      )}
      <Button large kind="quiet" label="Cerrar" onPress={closePassenger} />
    </DialogCard>
  );
}

function Payment({ passenger, hasStop }: { passenger: OperationPassenger; hasStop: boolean }) {
  const { styles } = useThemed(sheet);
  const tones = useTones();
  const isPaid = paid(passenger);
  const advice = isPaid
    ? 'No cobrar efectivo.'
    : 'Pendiente de confirmación por KELTO · No cobrar efectivo por este método.';
  return (
    <Box
      kicker={passenger.status === 'BOARDED' ? 'A bordo' : 'Pendiente de recogida'}
      title={`${keltoPaymentLabel(passenger.paymentMethod)} · ${keltoPaymentAmount(passenger)}`}
    >
      <Text style={[styles.status, { color: isPaid ? tones.good : tones.attention }]}>
        {paymentState(passenger)}
      </Text>
      {electronic(passenger) && <Note>{advice}</Note>}
      {hasStop && <Note>{passenger.dropoffLabel}</Note>}
    </Box>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  head: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingRight: 48 },
  words: { flex: 1, minWidth: 0 },
  title: { ...texts.title, fontSize: 19, color: c.text },
  name: { ...texts.body, fontSize: 15, color: c.text },
  status: { ...texts.strong },
}));
