/*
 * Lists the open work of the journey in sections, with pickups and requests to get off ahead of
 * payments and the numbered stops. Each section reads the shared operation state for itself and
 * renders nothing when it has no entries, except OpenStops, which shows a placeholder. Pickups and
 * drop-offs pair a passenger with a stop by request ID, because their actions need the IDs of
 * both. The sections are not gated alike: some need only a ready unit, others a low speed or
 * canSettle as well.
 */
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { bordered } from '@/core/ui/bordered';
import { ChoiceRow } from '@/core/ui/DialogCard';
import { Icon } from '@/core/ui/Icon';
import { Sheet } from '@/core/ui/Sheet';
import { texts } from '@/core/ui/texts';
import { activeStopNotice, dropoffSignalLabel } from '@/domain/stopNotices';
import { codeOf, passengerPaymentClaim } from '@/domain/tripPayment';
import { DriverStopRequest } from '@/driver/dispatch/cards/DriverStopRequest';
import {
  activePassengers,
  boardedPassengers,
  isOpenDropoffOf,
  paymentDuePassengers,
  physicalStops,
  stopNoticePassengers,
} from '@/driver/journey/figures';
import { electronic, paid, withRiders } from '@/driver/journey/passengers';
import {
  keltoPaymentAmount,
  keltoPaymentLabel,
  keltoPaymentShort,
  keltoPaymentStatusLabel,
} from '@/driver/journey/paymentTexts';
import type { OperationStop } from '@/driver/journey/readJourney';
import { useTones } from '@/driver/kit/useTones';

import { canSettle, speedKmh, STANDING_KMH } from '../../gate';
import { isReady, useActions, useOperation } from '../operationContext';

/** Everything that is still open on this journey, starting with what needs the driver. */
export function StopsSheet() {
  const { closeSheet } = useActions();
  // Adds up stops and requests only, so 3 stops and 1 request read "4 parada(s) o avisos". Payment
  // rows are not included, and the sheet can list some under "Sin paradas definidas".
  const count = useOperation(
    (state) => physicalStops(state).length + stopNoticePassengers(state).length,
  );
  return (
    <Sheet
      open
      eyebrow="RECORRIDO ACTIVO"
      title={count > 0 ? `${count} parada(s) o avisos` : 'Sin paradas definidas'}
      onClose={closeSheet}
    >
      <Pickups />
      <Notices />
      <FreeDropoffs />
      <ElectronicPayments />
      <CashToConfirm />
      <OpenStops />
    </Sheet>
  );
}

/**
 * Can refer to NO_STOPS before its declaration because the selector runs only during rendering,
 * when the module has finished loading.
 */
const useStops = () => useOperation(({ journey }) => journey?.stops ?? NO_STOPS);
/**
 * One shared array, so the selector returns the same reference while there is no journey. A new []
 * on each call would look like a change to anything that compares by reference.
 */
const NO_STOPS: readonly OperationStop[] = [];

/**
 * Settles passengers who are assigned but not yet on board. "No lo recogí" is offered for each one
 * with a pickup stop, "Se montó" only once that stop is marked ARRIVED.
 */
function Pickups() {
  const { styles } = useThemed(sheet);
  const tones = useTones();
  const { resolvePickup } = useActions();
  const passengers = useOperation(activePassengers);
  const stops = useStops();
  const ready = useOperation(isReady);
  return passengers
    .filter(({ status }) => status === 'ASSIGNED')
    .map(({ requestId, passengerName, riders, seats }) => {
      // The requestId test keeps an empty ID from matching a stop whose ID is empty too.
      const stop = stops.find(
        (each) => requestId && each.type === 'PICKUP' && each.requestId === requestId,
      );
      // resolvePickup needs the stop's ID, so a passenger without a pickup stop gets no row.
      if (!stop) return null;
      // Mind the direction of the flag: false means the passenger got on, true means they were not
      // picked up. The name is passed along with its riders, with "el pasajero" standing in for a
      // missing one.
      const resolve = (wasNotPickedUp: boolean) =>
        resolvePickup(
          stop.id,
          requestId,
          withRiders(passengerName || 'el pasajero', riders),
          wasNotPickedUp,
        );
      return (
        <View key={requestId} style={styles.group}>
          <Text maxFontSizeMultiplier={1.3} style={styles.name}>
            {withRiders(passengerName || 'Pasajero', riders)} · {seats || 1} puesto(s)
          </Text>
          {codeOf(stop.status) === 'ARRIVED' && (
            <ChoiceRow
              icon="person-add"
              title="Se montó"
              disabled={!ready}
              onPress={() => resolve(false)}
            />
          )}
          <ChoiceRow
            icon="close-circle"
            color={tones.bad}
            title="No lo recogí"
            disabled={!ready}
            onPress={() => resolve(true)}
          />
        </View>
      );
    });
}

/**
 * Shows passengers who asked to get off. The card is keyed by the notice rather than the
 * passenger, so a new request from the same person starts with fresh component state.
 */
function Notices() {
  const { refresh, completeFlexibleDropoff } = useActions();
  const passengers = useOperation(stopNoticePassengers);
  const stops = useStops();
  const unitId = useOperation((state) => state.unitId);
  // Checks readiness and speed directly instead of using canSettle. A speed of exactly
  // STANDING_KMH still counts as standing.
  const isStill = useOperation((state) => isReady(state) && speedKmh(state) <= STANDING_KMH);
  return passengers.map(({ requestId, notice, passengerName, seats }) => {
    // Accepts the first drop-off stop of this request, without the test for an open one that
    // FreeDropoffs uses. If there is none, the card is left out, since the action needs its ID.
    const stop = stops.find((each) => each.type === 'DROPOFF' && each.requestId === requestId);
    return (
      stop && (
        <DriverStopRequest
          key={notice.id}
          unitId={unitId}
          requestId={requestId}
          notice={notice}
          name={passengerName}
          seats={seats}
          disabled={!isStill}
          refresh={refresh}
          onDrop={() => completeFlexibleDropoff(stop.id, requestId)}
        />
      )
    );
  });
}

/**
 * Lets the driver record that a boarded passenger with a flexible drop-off has got off without
 * having asked.
 */
function FreeDropoffs() {
  const { completeFlexibleDropoff } = useActions();
  const passengers = useOperation(boardedPassengers);
  const stops = useStops();
  const mayAct = useOperation(canSettle);
  // Passengers with an active request are skipped because Notices handles those. The request ID
  // must be present, as both the stop lookup and the action use it.
  return passengers
    .filter((each) => each.flexibleDropoff && each.requestId && !activeStopNotice(each.stopRequest))
    .map(({ requestId, passengerName, dropoffVerification }) => {
      const stop = stops.find(isOpenDropoffOf(requestId));
      return (
        stop && (
          <ChoiceRow
            key={requestId}
            icon="exit"
            title={`Ya bajó · ${passengerName || 'Pasajero'}`}
            text={dropoffSignalLabel(dropoffVerification)}
            hasChevron
            disabled={!mayAct}
            onPress={() => completeFlexibleDropoff(stop.id, requestId)}
          />
        )
      );
    });
}

/**
 * For information only, with no button. Paid passengers stay in the list, marked by another icon
 * and background, so the driver can still see that no cash is to be taken from them.
 */
function ElectronicPayments() {
  const { styles, colors } = useThemed(sheet);
  const tones = useTones();
  const passengers = useOperation(activePassengers);
  return passengers.filter(electronic).map((passenger) => {
    const { id, passengerName, paymentMethod, paymentStatus } = passenger;
    const isPaid = paid(passenger);
    return (
      <View key={id} accessible style={[styles.row, isPaid && styles.paid]}>
        <Icon
          name={isPaid ? 'checkmark-circle' : 'wallet'}
          size={24}
          color={isPaid ? tones.good : colors.text}
        />
        <View style={styles.words}>
          <Text maxFontSizeMultiplier={1.3} style={styles.name}>
            {passengerName || 'Pasajero'} · {keltoPaymentAmount(passenger)}
          </Text>
          <Text style={styles.text}>
            {keltoPaymentLabel(paymentMethod)} · {keltoPaymentStatusLabel(paymentStatus)} · No
            cobrar efectivo
          </Text>
        </View>
      </View>
    );
  });
}

/**
 * Has one row for each payment due. A ready unit is not enough to enable it: the passenger also
 * needs a paymentPickupStop.
 */
function CashToConfirm() {
  const { confirmCashOf } = useActions();
  const passengers = useOperation(paymentDuePassengers);
  const ready = useOperation(isReady);
  // The replacement puts a non-breaking space after "Bs.", so a narrow title cannot leave the
  // currency on one line and the amount on the next. passengerPaymentClaim takes precedence over
  // the general text when it returns something.
  return passengers.map((passenger) => (
    <ChoiceRow
      key={passenger.id}
      icon="wallet"
      title={`${passenger.passengerName} · Cobrar ${keltoPaymentAmount(passenger).replace('Bs. ', 'Bs.\u00a0')}`}
      text={passengerPaymentClaim(passenger) || 'Cobro pendiente de confirmar'}
      hasChevron
      disabled={!ready || !passenger.paymentPickupStop}
      onPress={() => confirmCashOf(passenger.requestId)}
    />
  ));
}

function OpenStops() {
  const { styles, colors } = useThemed(sheet);
  const stops = useOperation(physicalStops);
  if (stops.length === 0) {
    return (
      <View style={styles.row}>
        <Icon name="navigate" size={24} color={colors.muted} />
        <Text style={[styles.text, styles.words]}>
          Kelto todavía no tiene paradas comprometidas.
        </Text>
      </View>
    );
  }
  // Positions follow the order of physicalStops and start at 1, so they shift down when an earlier
  // stop leaves the list.
  return stops.map((stop, index) => <StopRow key={stop.id} stop={stop} position={index + 1} />);
}

/**
 * Treats whatever is not a PICKUP as a drop-off, in wording as well as in colour. Riders are added
 * to the name only for pickups.
 */
function StopRow({ stop, position }: { stop: OperationStop; position: number }) {
  const { styles } = useThemed(sheet);
  const isPickup = stop.type === 'PICKUP';
  const name = stop.passengerName || 'pasajero';
  // Arrival outranks the type: a pickup reads "RECOGER" until its status is ARRIVED and then
  // "LLEGASTE", just as a drop-off changes from "BAJAR".
  const state = codeOf(stop.status) === 'ARRIVED' ? 'LLEGASTE' : isPickup ? 'RECOGER' : 'BAJAR';
  return (
    <View accessible style={styles.row}>
      <View style={[styles.position, isPickup ? styles.pickup : styles.dropoff]}>
        <Text
          maxFontSizeMultiplier={1}
          style={[styles.digit, isPickup ? styles.onLime : styles.onNavy]}
        >
          {position}
        </Text>
      </View>
      <View style={styles.words}>
        <Text numberOfLines={2} maxFontSizeMultiplier={1.3} style={styles.name}>
          {isPickup ? `Recoger ${withRiders(name, stop.riders)}` : `Dejar ${name}`}
        </Text>
        <Text numberOfLines={2} maxFontSizeMultiplier={1.3} style={styles.text}>
          {stop.label}
        </Text>
        <Text numberOfLines={2} maxFontSizeMultiplier={1.3} style={styles.text}>
          {keltoPaymentShort(stop)}
        </Text>
      </View>
      <Text maxFontSizeMultiplier={1.1} style={styles.state}>
        {state}
      </Text>
    </View>
  );
}

/**
 * The badge colours are fixed and don't come from c, so pickup goes with onLime and dropoff with
 * onNavy; change each pair together. The digit doesn't grow with the system font size, which keeps
 * it inside the 36-point badge. In a row, paid is applied last so that its background wins.
 */
const sheet = createThemedStyleSheet((c) => ({
  group: { gap: 8 },
  row: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    padding: 12,
    borderRadius: 16,
  },
  paid: { backgroundColor: c.successSoft },
  words: { flex: 1, minWidth: 0, gap: 1 },
  name: { ...texts.strong, fontSize: 16, color: c.text },
  text: { ...texts.body, fontSize: 14, lineHeight: 19, color: c.muted },
  position: {
    width: 36,
    height: 36,
    borderRadius: 13,
    alignItems: 'center',
    justifyContent: 'center',
  },
  pickup: { backgroundColor: '#B6F000' },
  dropoff: { backgroundColor: '#0B3C7C', __keltoFixedColors: true },
  digit: { fontFamily: fonts.black, fontSize: 17 },
  onLime: texts.onLime,
  onNavy: { color: '#FFFFFF' },
  state: { fontFamily: fonts.black, fontSize: 11.5, color: c.text },
}));
