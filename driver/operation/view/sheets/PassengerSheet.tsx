/*
 * Shows the selected passenger's payment and drop-off, and offers the actions that fit their
 * present situation. Selectors read the passenger, any amount due and the open drop-off stop from
 * the operation state; from these the sheet decides between a plain description and an active
 * request to get off. Both ways of completing a drop-off end in the same drop function, which
 * starts the action and then closes the sheet. The buttons that settle something follow canSettle,
 * and hindranceOf supplies the words that tell the driver what is in the way.
 */
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { Button } from '@/core/ui/Button';
import { DialogCard } from '@/core/ui/DialogCard';
import { ProfileAvatar } from '@/core/ui/ProfileAvatar';
import { texts } from '@/core/ui/texts';
import { activeStopNotice } from '@/domain/stopNotices';
import { DriverStopRequest } from '@/driver/dispatch/cards/DriverStopRequest';
import { isOpenDropoffOf, paymentDuePassengers, selectedPassenger } from '@/driver/journey/figures';
import { electronic, paid } from '@/driver/journey/passengers';
import { keltoPaymentAmount, keltoPaymentLabel, paymentState } from '@/driver/journey/paymentTexts';
import type { OperationPassenger } from '@/driver/journey/readJourney';

import { canSettle, hindranceOf, STAND_FIRST } from '../../gate';
import { PaymentBox } from '../dialogs/PaymentBox';
import { useActions, useOperation } from '../operationContext';

/**
 * One passenger: whether they have paid, where they get off, and what the driver can do while the
 * unit stands still.
 */
export function PassengerSheet() {
  const { styles } = useThemed(sheet);
  const { closePassenger, driveOn, confirmCashOf, completeFlexibleDropoff } = useActions();
  // May be empty. The selectors below still run in that case, hence their optional chaining.
  const passenger = useOperation(selectedPassenger);
  const mayAct = useOperation(canSettle);
  const hindrance = useOperation(hindranceOf);
  // Debt is looked up by request ID in the list of passengers with a payment due, not worked out
  // from this passenger's own fields.
  const owes = useOperation((state) =>
    paymentDuePassengers(state).some(({ requestId }) => requestId === passenger?.requestId),
  );
  // Undefined when there is no journey or no open drop-off stop for this request. Completing a
  // drop-off needs the ID of this stop, so without it the button is not offered.
  const dropoff = useOperation(({ journey }) =>
    journey?.stops.find(isOpenDropoffOf(passenger?.requestId ?? '')),
  );
  // Comes after all hooks, so that their number stays the same whether or not a passenger is
  // selected.
  if (!passenger) return null;

  const { requestId, passengerName, passengerAvatarUrl, seats, status, stopRequest } = passenger;
  // A stopRequest can be present without being active. From here on only an active one counts, and
  // it decides the title, the middle part and which buttons appear.
  const notice = activeStopNotice(stopRequest) ? stopRequest : null;
  // False while a notice is active, because DriverStopRequest then offers the drop-off and a
  // second button would do the same thing. A boarded passenger with a flexible drop-off and an
  // open stop gets "Ya bajó"; as soon as they ask to get off, Notice takes its place.
  const mayDrop =
    status === 'BOARDED' && passenger.flexibleDropoff && !notice && dropoff !== undefined;
  const title = notice ? 'Parada solicitada' : 'Detalle del pasajero';
  // Shared by "Ya bajó" and the request card. When the stop has gone, it returns early and leaves
  // the sheet open.
  const drop = () => {
    if (!dropoff) return;
    // Start this before closing the sheet. Otherwise the next passenger's request to get off would
    // open over its question.
    void completeFlexibleDropoff(dropoff.id, requestId);
    closePassenger();
  };
  // At most one hint about the hindrance is shown. With a notice, Notice words it; with mayDrop,
  // the line under "Ya bajó" covers the drop-off and any payment due; only when neither applies
  // does the payment get its own line. Keep these conditions exclusive when adding a button.
  return (
    <DialogCard
      title={title}
      onBack={closePassenger}
      onClose={closePassenger}
      closeLabel="Cerrar aviso"
      // Once the driver has acknowledged a request, other buttons appear in the same places. `news`
      // makes them ignore touches at first.
      news={`${requestId} ${notice?.status}`}
    >
      <View style={styles.head}>
        <ProfileAvatar name={passengerName} uri={passengerAvatarUrl} size={46} />
        <View style={styles.words}>
          <Text accessibilityRole="header" maxFontSizeMultiplier={1.3} style={styles.title}>
            {title}
          </Text>
          <Text maxFontSizeMultiplier={1.3} style={styles.name}>
            {passengerName || 'Pasajero'} · {seats || 1} puesto(s)
          </Text>
        </View>
      </View>
      <Payment passenger={passenger} />
      {notice ? (
        <Notice passenger={passenger} notice={notice} onDrop={drop} />
      ) : (
        <View>
          <Text style={styles.place}>
            {status === 'BOARDED' ? 'A bordo' : 'Recogida pendiente'}
          </Text>
          <Text style={styles.text}>
            {passenger.flexibleDropoff
              ? 'Parada libre dentro del trayecto'
              : passenger.dropoffLabel || 'Destino acordado'}
          </Text>
        </View>
      )}
      {owes && (
        <Button
          large
          icon="wallet"
          label="Registrar cobro recibido"
          disabled={!mayAct}
          disabledOpacity={0.5}
          onPress={() => confirmCashOf(requestId)}
        />
      )}
      {owes && hindrance && !mayDrop && !notice && (
        <Text style={styles.text}>{hindrance} para registrar el cobro.</Text>
      )}
      {mayDrop && (
        <>
          <Button
            large
            kind="navy"
            icon="exit"
            label="Ya bajó"
            disabled={!mayAct}
            disabledOpacity={0.5}
            onPress={drop}
          />
          {hindrance && (
            <Text style={styles.text}>
              {hindrance} para registrar {owes ? 'el cobro y la bajada' : 'la bajada'}.
            </Text>
          )}
        </>
      )}
      <Button large kind="quiet" label="Cerrar · seguir en ruta" onPress={driveOn} />
    </DialogCard>
  );
}

/**
 * Being paid takes precedence over the method: the advice is worked out in any case but only shown
 * while payment is open. An electronic payment that is not yet confirmed therefore still tells the
 * driver not to take cash.
 */
function Payment({ passenger }: { passenger: OperationPassenger }) {
  const isPaid = paid(passenger);
  const advice = electronic(passenger)
    ? 'Verificación electrónica · No cobrar efectivo.'
    : 'Confirma el cobro únicamente si lo recibiste.';
  return (
    <PaymentBox
      icon={isPaid ? 'checkmark-circle' : 'wallet'}
      caption={isPaid ? 'PAGO CONFIRMADO' : paymentState(passenger)}
      amount={`${keltoPaymentAmount(passenger)} · ${keltoPaymentLabel(passenger.paymentMethod)}`}
      text={isPaid ? 'No cobrar nuevamente.' : advice}
      isPaid={isPaid}
    />
  );
}

interface NoticeProps {
  passenger: OperationPassenger;
  /**
   * Cannot be null: the parent renders Notice only after activeStopNotice has accepted the
   * request, so it isn't checked again here.
   */
  notice: NonNullable<OperationPassenger['stopRequest']>;
  onDrop: () => void;
}

/**
 * Answers an active request to get off. Dropping the passenger is left to the parent's onDrop,
 * which also closes the sheet, whereas staying on board is reported with both the request ID and
 * the notice ID, so the answer belongs to this notice. STAND_FIRST is replaced by a fuller
 * sentence; any other hindrance is shown in its own words.
 */
function Notice({ passenger, notice, onDrop }: NoticeProps) {
  const { styles } = useThemed(sheet);
  const { refresh, closeAnswered } = useActions();
  const mayAct = useOperation(canSettle);
  const hindrance = useOperation(hindranceOf);
  const unitId = useOperation((state) => state.unitId);
  return (
    <>
      {hindrance && (
        <Text style={styles.text}>
          {hindrance === STAND_FIRST ? 'Detén el vehículo en un lugar seguro' : hindrance} para
          confirmar.
        </Text>
      )}
      <DriverStopRequest
        compact
        unitId={unitId}
        requestId={passenger.requestId}
        notice={notice}
        name={passenger.passengerName}
        seats={passenger.seats}
        disabled={!mayAct}
        refresh={refresh}
        onDrop={onDrop}
        onStay={() => closeAnswered(passenger.requestId, notice.id)}
      />
    </>
  );
}

/**
 * words fills the width left beside the avatar, so a long name wraps within the header.
 */
const sheet = createThemedStyleSheet((c) => ({
  head: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingRight: 48 },
  words: { flex: 1, minWidth: 0 },
  title: { fontFamily: fonts.black, fontSize: 19, color: c.text },
  name: { ...texts.body, fontSize: 15, color: c.text },
  place: { ...texts.strong, fontSize: 17, color: c.text },
  text: { ...texts.body, fontSize: 15, lineHeight: 20, color: c.text },
}));
