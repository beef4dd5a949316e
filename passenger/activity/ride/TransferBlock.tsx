import { Text, View } from 'react-native';

import { isWaiting } from '@/core/data/useScreenQuery';
import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { messageOf } from '@/core/tools/useAction';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { Button } from '@/core/ui/Button';
import { FirstMoment } from '@/core/ui/FirstMoment';
import { texts } from '@/core/ui/texts';
import type { RideRequest } from '@/domain/rides';
import { ErrorState } from '@/passenger/kit/ErrorState';
import { LoadingState } from '@/passenger/kit/LoadingState';
import { RidePaymentSummaryCard } from '@/passenger/ride/payment/RidePaymentSummaryCard';

import { PaymentBlock } from './PaymentBlock';
import type { RideHistory } from './useRideHistory';

/** A mobile transfer after the trip: pay it, wait for it, or ask for a new order. */
export function TransferBlock({ history, ride }: { history: RideHistory; ride: RideRequest }) {
  const { order, standing, openSheet, renewal } = history;
  if (order.isError || (!order.data && !isWaiting(order))) {
    return (
      <ErrorState
        message={messageOf(order.error, 'No se pudo consultar el pago.')}
        onRetry={() => void order.refetch()}
      />
    );
  }
  switch (standing) {
    case undefined:
      return <LoadingState label="Consultando orden…" />;
    case 'renewable':
      return (
        <PaymentBlock
          title={order.data?.status === 'NOT_AVAILABLE' ? 'Pago pendiente' : 'Orden vencida'}
          text="Tu viaje ya terminó. Solicita una orden vigente para pagar el saldo pendiente. El importe exacto puede variar por la identificación bancaria."
          help="Ya pagué / necesito ayuda"
        >
          <Renewal renewal={renewal} />
        </PaymentBlock>
      );
    case 'review':
      return (
        <PaymentBlock
          title="Pago en revisión"
          text="Estamos verificando una posible transferencia. No realices otro pago."
          help="Contactar soporte"
        />
      );
    case 'unavailable':
      return (
        <PaymentBlock
          title="Pago no disponible"
          text="Consulta con soporte antes de realizar otra transferencia."
          help="Contactar soporte"
        />
      );
    default: {
      const canOpen = standing === 'payable' || standing === 'paid';
      return (
        <>
          <RidePaymentSummaryCard
            compact
            payment={order.data}
            loading={order.isPending}
            fallbackAmountVes={ride.paymentAmountVes}
            onPress={() => canOpen && openSheet()}
          />
          {standing === 'payable' && <Button large label="Pagar viaje" onPress={openSheet} />}
        </>
      );
    }
  }
}

function Renewal({ renewal }: Pick<RideHistory, 'renewal'>) {
  const { styles } = useThemed(sheet);
  const { busy, error, renew, isConfirming, setIsConfirming } = renewal;
  return (
    <>
      {isConfirming ? (
        <View style={styles.question}>
          <Text style={styles.warning}>
            Confirma que no realizaste ninguna transferencia anterior de este viaje. Si ya pagaste,
            no vuelvas a transferir.
          </Text>
          <Button
            label={busy ? 'Generando orden…' : 'No he pagado · Generar orden'}
            waiting={busy}
            disabled={busy}
            onPress={renew}
          />
          <Button
            kind="quiet"
            label="Cancelar"
            disabled={busy}
            onPress={() => setIsConfirming(false)}
          />
          <FirstMoment />
        </View>
      ) : (
        <Button label="Generar orden de pago" onPress={() => setIsConfirming(true)} />
      )}
      {!!error && (
        <Text {...ANNOUNCED_ERROR} style={styles.error}>
          {error}
        </Text>
      )}
    </>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  question: { gap: 10 },
  warning: {
    ...texts.label,
    lineHeight: 18,
    padding: 12,
    borderRadius: radius.md,
    color: c.text,
    backgroundColor: c.warningSoft,
  },
  error: { ...texts.label, lineHeight: 18, color: c.danger },
}));
