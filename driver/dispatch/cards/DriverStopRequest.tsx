import { Text, View } from 'react-native';

import { useThemed } from '@/core/theme/driverTheme';
import { useActionWithRefresh } from '@/core/tools/useActionWithRefresh';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { Button } from '@/core/ui/Button';
import { Card } from '@/core/ui/Card';
import type { StopNotice } from '@/domain/rides';
import { activeStopNotice } from '@/domain/stopNotices';

import { cardSheet, READ_AT_WHEEL } from './cardSheet';
import { answerStopRequest } from './passengerAnswers';

interface Props {
  unitId: string;
  requestId: string;
  notice: StopNotice;
  name?: string;
  seats?: number;
  /** Whether the driver can't answer now, because the screen is busy or the unit is moving. */
  disabled: boolean;
  /** Loads the journey again. */
  refresh: () => Promise<unknown>;
  /** Called when the passenger has got off, so that the screen can end the ride. */
  onDrop: () => unknown;
  /** Called once the service knows that the passenger is still aboard. */
  onStay?: () => void;
  /** Leaves out the passenger's name, for places that already show it. */
  compact?: boolean;
}

/** A request to get off, from a passenger who may do so anywhere. */
export function DriverStopRequest(props: Props) {
  const { id, status, isStillAboard } = props.notice;
  // The key changes after an answer, which also clears the message about an earlier failure.
  return (
    activeStopNotice(props.notice) && (
      <Request key={`${id} ${status} ${isStillAboard}`} {...props} />
    )
  );
}

function Request({ unitId, requestId, notice, compact = false, ...props }: Props) {
  const { styles } = useThemed(cardSheet);
  const { busy, error, answer } = useActionWithRefresh(props.refresh);
  // At the marked stop, a driver who has answered before only has to say whether the passenger got off.
  const isHere = notice.isAskedAgain === false;
  const isNew = notice.status === 'REQUESTED' && !isHere;
  const place = notice.mode === 'NEXT' ? 'Próxima parada segura' : 'Punto de bajada marcado';
  const state = isHere ? 'Ya llegaste' : isNew ? 'Aviso nuevo' : 'Aviso reconocido';
  const send = (action: 'ACK' | 'CONTINUES') => () =>
    answer(async () => {
      await answerStopRequest(unitId, requestId, notice.id, action);
      if (action === 'CONTINUES') props.onStay?.();
    });
  const button = { disabled: props.disabled || busy, style: styles.button, ...READ_AT_WHEEL };
  return (
    <Card style={styles.card}>
      {!compact && (
        <Text {...READ_AT_WHEEL} style={styles.title}>
          {props.name || 'Pasajero'} · {props.seats || 1} puesto(s)
        </Text>
      )}
      <Text {...READ_AT_WHEEL} style={styles.detail}>
        {place} · {state}
      </Text>
      <View style={styles.buttons}>
        {isNew && <Button {...button} kind="quiet" label="Reconocer aviso" onPress={send('ACK')} />}
        <Button {...button} label="Sí, bajó" onPress={props.onDrop} />
        <Button
          {...button}
          // Shows that the answer has arrived, even if its receipt was lost.
          disabled={button.disabled || notice.isStillAboard === true}
          kind="quiet"
          label="No, sigue a bordo"
          onPress={send('CONTINUES')}
        />
      </View>
      {!!error && (
        <Text {...READ_AT_WHEEL} {...ANNOUNCED_ERROR} style={styles.error}>
          {error}
        </Text>
      )}
    </Card>
  );
}
