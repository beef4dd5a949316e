/*
 * Shows the driver a passenger's request for another stop and sends back the answer. The proposal
 * and a running clock lead to one of three results: a card that says to keep to the original stop,
 * nothing at all, or a card with buttons. Those buttons either confirm a surcharge that is due or
 * accept or reject the request. Answers go through the shared action hook, which is also given
 * `refresh` to load the journey again.
 */
import { Text, View } from 'react-native';

import { useThemed } from '@/core/theme/driverTheme';
import { useActionWithRefresh } from '@/core/tools/useActionWithRefresh';
import { useServiceClock } from '@/core/tools/useServiceClock';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { Button } from '@/core/ui/Button';
import { Card } from '@/core/ui/Card';
import { showKeltoConfirm } from '@/core/ui/dialogs';
import type { StopChangeProposal } from '@/domain/rides';
import {
  isOpenProposal,
  isSurchargeDue,
  stopChangeDetail,
  stopChangeNotes,
  surchargeQuestion,
  tellsLowBalance,
} from '@/domain/stopChangeTexts';

import { cardSheet, READ_AT_WHEEL } from './cardSheet';
import { answerStopChange, type StopChangeDecision } from './passengerAnswers';

interface Props {
  unitId: string;
  requestId: string;
  /** The passenger who asks and pays, since others may be aboard too. */
  name: string;
  proposal: StopChangeProposal;
  /** Whether the driver can't answer now, for example because there is no connection. */
  disabled: boolean;
  /** Loads the journey again. */
  refresh: () => Promise<unknown>;
}

/** A request from a passenger aboard to get off somewhere else, usually for a surcharge. */
export function DriverStopChange(props: Props) {
  const { id, status } = props.proposal;
  // The key changes after an answer, which also clears the message about an earlier failure.
  return <Change key={`${id} ${status}`} {...props} />;
}

/**
 * The hooks live here, below the key, because a new key resets only the component that carries it
 * and its children.
 */
function Change({ unitId, requestId, name, proposal, disabled, refresh }: Props) {
  const { styles } = useThemed(cardSheet);
  // Asks for a step of one second, so that the countdown moves and the checks that take `now` are
  // repeated without new data.
  const now = useServiceClock(1000);
  const { busy, error, answer } = useActionWithRefresh(
    refresh,
    'No se pudo confirmar. Actualiza la jornada.',
  );
  const isDue = isSurchargeDue(proposal);
  const who = (
    <Text {...READ_AT_WHEEL} numberOfLines={1} style={styles.detail}>
      {name || 'Pasajero'}
    </Text>
  );
  // Checked first, so this card wins over the other two results. It offers no buttons, since there
  // is nothing to answer.
  if (tellsLowBalance(proposal, now)) {
    return (
      <Card style={styles.card}>
        <Text {...READ_AT_WHEEL} {...ANNOUNCED_ERROR} style={styles.title}>
          Sigue hasta la parada original
        </Text>
        {who}
        <Text {...READ_AT_WHEEL} style={styles.note}>
          Tu pasajero no tiene saldo suficiente para el cambio.
        </Text>
      </Card>
    );
  }
  // A surcharge that is due keeps the card up even when the proposal is no longer open. Returning
  // here is allowed because the hooks have already run; a hook added below this line would break
  // React's rule of a fixed order.
  if (!isDue && !isOpenProposal(proposal, now)) return null;

  const confirmSurcharge = () =>
    showKeltoConfirm({
      title: 'Confirmar solo el recargo',
      message: surchargeQuestion(proposal),
      confirmText: 'Recibí el recargo',
    });
  // Returns a handler, so `decide('ACCEPT')` in the markup sends nothing until the press. Only
  // COLLECT brings a question along, because it states that money has been received.
  const decide = (decision: StopChangeDecision) => () =>
    answer(
      () => answerStopChange(unitId, requestId, proposal, decision),
      decision === 'COLLECT' ? confirmSurcharge : undefined,
    );
  // Shared by the three buttons, so that none can be pressed while an answer is on its way.
  const button = { disabled: disabled || busy, style: styles.button, ...READ_AT_WHEEL };
  // Rounds up: with 1,200 ms left it shows 2 s, and it reaches 0 only when the time has run out.
  const secondsLeft = Math.ceil((proposal.expiresAt - now) / 1000);
  return (
    <Card style={styles.card}>
      <Text {...READ_AT_WHEEL} accessibilityRole="header" style={styles.title}>
        {isDue ? 'Recargo pendiente de cobro' : 'Solicitud de cambio de parada'}
      </Text>
      {who}
      <Text {...READ_AT_WHEEL} numberOfLines={2} style={styles.detail}>
        {stopChangeDetail(proposal)}
      </Text>
      <Text {...READ_AT_WHEEL} style={styles.note}>
        {isDue
          ? 'Viaje original pagado. Confirma solo el recargo.'
          : `Detente en un lugar seguro. No aceptes mientras conduces. ${secondsLeft} s`}
      </Text>
      {!isDue &&
        stopChangeNotes(proposal).map((note) => (
          <Text {...READ_AT_WHEEL} key={note} style={styles.note}>
            {note}
          </Text>
        ))}
      <View style={styles.buttons}>
        {isDue ? (
          <Button {...button} label="Confirmar recargo recibido" onPress={decide('COLLECT')} />
        ) : (
          <>
            <Button {...button} kind="quiet" label="Rechazar" onPress={decide('REJECT')} />
            <Button {...button} label="Aceptar" onPress={decide('ACCEPT')} />
          </>
        )}
      </View>
      {!!error && (
        <Text {...READ_AT_WHEEL} {...ANNOUNCED_ERROR} style={styles.error}>
          {error}
        </Text>
      )}
    </Card>
  );
}
