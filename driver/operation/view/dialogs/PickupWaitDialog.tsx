import { Text, useWindowDimensions, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/driverTheme';
import { Button } from '@/core/ui/Button';
import { ChoiceRow, DialogCard, DialogHead } from '@/core/ui/DialogCard';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Spinner } from '@/core/ui/Spinner';
import { texts } from '@/core/ui/texts';
import { codeOf, isManualKeltoPayment } from '@/domain/tripPayment';
import { pickupsHere, pickupWait } from '@/driver/journey/figures';
import { paid, withRiders } from '@/driver/journey/passengers';
import { keltoBoardingPaymentReady, methodOf } from '@/driver/journey/paymentRules';
import { keltoPaymentShort, keltoPaymentStatusLabel } from '@/driver/journey/paymentTexts';
import type { OperationStop } from '@/driver/journey/readJourney';
import { type Tone, useTones } from '@/driver/kit/useTones';

import { isReady, useActions, useOperation } from '../operationContext';
import { PaymentBox } from './PaymentBox';

/**
 * On screens lower than this, or if others wait here, too, the clock is smaller and the payment
 * stands beside it, so that both are in sight above the choices. Low screens also leave out the
 * icon above the name.
 */
const LOW = 700;

const clockText = (seconds: number | null) =>
  seconds === null
    ? '--:--'
    : `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`;

/** Shown at a pickup until the passenger gets on or the driver gives up the pickup. */
export function PickupWaitDialog() {
  const { styles } = useThemed(sheet);
  const { closeWait, callCurrentPassenger, resolvePickup } = useActions();
  const tones = useTones();
  const stop = useOperation(({ journey }) => journey?.nextStop ?? null);
  const ready = useOperation(isReady);
  const here = useOperation(pickupsHere);
  const isLow = useWindowDimensions().height < LOW;
  const isTight = isLow || here.length > 1;
  if (!stop) return null;
  const { id, requestId, passengerName } = stop;
  const name = passengerName || 'pasajero';
  const title = `Esperando a ${withRiders(name, stop.riders)}`;
  // The rows above these are about the others who wait here.
  const whom = here.length > 1 ? ` · ${name}` : '';
  const isPaid = paid(stop);
  const paysAfterwards = isManualKeltoPayment(methodOf(stop)) && !isPaid;
  return (
    <DialogCard
      title={title}
      onBack={closeWait}
      onClose={closeWait}
      // If two passengers wait here, the next one's buttons appear in the same places. `news` makes
      // them ignore touches at first.
      news={id}
      footer={
        <>
          <View style={styles.answers}>
            <Button
              large
              kind="quiet"
              icon="call"
              label="Llamar"
              accessibilityLabel={`Llamar a ${name}`}
              onPress={callCurrentPassenger}
              style={styles.call}
            />
            <BoardButton stop={stop} />
          </View>
          {here.map((other) => {
            if (other.id === id || !other.requestId) return null;
            const { requestId: otherRequest } = other;
            const otherName = withRiders(other.passengerName, other.riders);
            return (
              <ChoiceRow
                key={other.id}
                icon="person-add"
                title={`Se montó ${otherName}`}
                text="También espera en este punto."
                disabled={!ready}
                onPress={() => resolvePickup(other.id, otherRequest, otherName, false)}
              />
            );
          })}
          {!!requestId && (
            <ChoiceRow
              icon="close-circle"
              color={tones.bad}
              title={`No lo recogí${whom}`}
              text="Cancelar sin atribuir ausencia al pasajero."
              disabled={!ready}
              onPress={() => resolvePickup(id, requestId, passengerName || 'el pasajero', true)}
            />
          )}
          <NoShowRow whom={whom} />
        </>
      }
    >
      <DialogHead
        icon={isLow ? undefined : 'person'}
        kicker="PASAJERO AVISADO"
        title={title}
        titleLines={stop.riders > 1 ? 3 : 2}
        // The kicker says the same. Without much room, the clock and the payment need it.
        text={isTight ? undefined : 'Ya le avisamos que llegaste al punto de recogida.'}
      />
      <View style={[styles.figures, isTight && styles.beside]}>
        <Timer isTight={isTight} />
        <View style={isTight && styles.payment}>
          <PaymentBox
            icon={isPaid ? 'checkmark-circle' : 'wallet'}
            caption="PAGO DEL VIAJE"
            amount={keltoPaymentShort(stop)}
            text={
              paysAfterwards
                ? 'Se confirma después de abordar'
                : keltoPaymentStatusLabel(stop.paymentStatus)
            }
            isPaid={isPaid}
            isNarrow={isTight}
          />
        </View>
      </View>
      <Note stop={stop} />
    </DialogCard>
  );
}

function Timer({ isTight }: { isTight: boolean }) {
  const { styles } = useThemed(sheet);
  const tones = useTones();
  const seconds = useOperation(pickupWait);
  const isOver = seconds === 0;
  return (
    <View style={[styles.timer, isTight && styles.small, isOver && { borderColor: tones.bad }]}>
      <Text
        maxFontSizeMultiplier={1.1}
        style={[styles.clock, isTight && styles.smallClock, isOver && { color: tones.bad }]}
      >
        {clockText(seconds)}
      </Text>
      <Text maxFontSizeMultiplier={1.1} style={[styles.timerText, isTight && { fontSize: 8 }]}>
        {isOver ? 'TIEMPO CUMPLIDO' : 'TIEMPO DE ESPERA'}
      </Text>
    </View>
  );
}

function BoardButton({ stop }: { stop: OperationStop }) {
  const { styles } = useThemed(sheet);
  const { completeNextStop } = useActions();
  const ready = useOperation(isReady);
  const mayBoard = keltoBoardingPaymentReady(methodOf(stop), stop.paymentStatus);
  return (
    <Button
      large
      icon={mayBoard ? 'car' : 'lock-closed'}
      label={mayBoard ? 'Se montó' : 'Pago pendiente'}
      disabled={!ready || !mayBoard}
      disabledOpacity={0.45}
      onPress={completeNextStop}
      style={styles.board}
    />
  );
}

function NoShowRow({ whom }: { whom: string }) {
  const tones = useTones();
  const { colors } = useThemed(sheet);
  const { markNoShow } = useActions();
  const seconds = useOperation(pickupWait);
  const ready = useOperation(isReady);
  const isOver = seconds === 0;
  const waiting =
    seconds === null ? 'Esperando hora oficial de llegada' : `Disponible en ${clockText(seconds)}`;
  return (
    <ChoiceRow
      icon={isOver ? 'person-remove' : 'time'}
      color={isOver ? tones.bad : colors.muted}
      title={`No se presentó${whom}`}
      text={isOver ? 'Liberar la reserva y continuar' : waiting}
      hasChevron={isOver}
      disabled={!isOver || !ready}
      disabledOpacity={0.8}
      onPress={markNoShow}
    />
  );
}

interface NoteContent {
  icon: IconName | null;
  tone?: Tone;
  text: string;
}

/** What the driver must know about the payment before the passenger boards. */
function noteOf(stop: OperationStop): NoteContent | null {
  const method = methodOf(stop);
  if (method === 'KELTO_BALANCE' && codeOf(stop.paymentStatus) === 'HELD') {
    return {
      icon: 'shield-checkmark',
      tone: 'good',
      text: 'Pago garantizado. Al confirmar abordaje KELTO aplica el saldo. No cobres efectivo.',
    };
  }
  if (paid(stop)) return null;
  if (isManualKeltoPayment(method)) {
    return {
      icon: 'car',
      text: 'Primero confirma que el pasajero se montó. Después registra el cobro.',
    };
  }
  if (method === 'PAGO_MOVIL') {
    return {
      icon: null,
      text: 'Pago Móvil pendiente de verificación. Puedes registrar el abordaje.',
    };
  }
  if (method !== 'USDT') return null;
  return {
    icon: 'shield',
    tone: 'info',
    text: 'USDT pendiente de verificación por Kelto. No confirmes criptomonedas manualmente.',
  };
}

function Note({ stop }: { stop: OperationStop }) {
  const { styles, colors } = useThemed(sheet);
  const tones = useTones();
  const note = noteOf(stop);
  if (!note) return null;
  const color = note.tone ? tones[note.tone] : colors.text;
  return (
    <View style={styles.note}>
      {note.icon ? (
        <Icon name={note.icon} size={20} color={color} />
      ) : (
        <Spinner size="small" color={color} />
      )}
      <Text style={styles.noteText}>{note.text}</Text>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  // With the largest text, the second button moves below the first.
  answers: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  call: { flexGrow: 1 },
  board: { flexGrow: 2 },
  figures: { gap: 12 },
  beside: { flexDirection: 'row' },
  payment: { flex: 1 },
  timer: {
    alignSelf: 'center',
    width: 132,
    height: 132,
    borderRadius: 66,
    borderWidth: 7,
    borderColor: c.lime,
    alignItems: 'center',
    justifyContent: 'center',
  },
  small: { alignSelf: 'flex-start', width: 98, height: 98, borderRadius: 49, borderWidth: 5 },
  smallClock: { fontSize: 26, lineHeight: 32 },
  clock: { fontFamily: fonts.black, fontSize: 36, lineHeight: 44, color: c.text },
  timerText: { fontFamily: fonts.bold, fontSize: 9.5, color: c.muted },
  note: { flexDirection: 'row', alignItems: 'center', gap: 10, paddingHorizontal: 4 },
  noteText: { ...texts.body, flex: 1, fontSize: 14, lineHeight: 19, color: c.text },
}));
