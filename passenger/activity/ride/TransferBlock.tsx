import { useRouter } from 'expo-router';
import type { ReactNode } from 'react';
import { Text, View } from 'react-native';

import { isWaiting } from '@/core/data/useScreenQuery';
import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { messageOf } from '@/core/tools/useAction';
import { ANNOUNCED_ERROR } from '@/core/ui/announced';
import { bordered } from '@/core/ui/bordered';
import { Button } from '@/core/ui/Button';
import { FirstMoment } from '@/core/ui/FirstMoment';
import { texts } from '@/core/ui/texts';
import type { RideRequest } from '@/domain/rides';
import { ErrorState } from '@/passenger/kit/ErrorState';
import { LoadingState } from '@/passenger/kit/LoadingState';
import { RidePaymentSummaryCard } from '@/passenger/ride/payment/RidePaymentSummaryCard';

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

interface BlockProps {
  title: string;
  text: string;
  /** The label of the button that leads to support. */
  help: string;
  /** The ride that a new support case will be about. */
  rideId?: string;
  children?: ReactNode;
}

/** What is wrong with a payment, and the way to support. */
export function PaymentBlock({ title, text, help, rideId, children }: BlockProps) {
  const { styles } = useThemed(sheet);
  const router = useRouter();
  return (
    <View style={styles.block}>
      <Text style={styles.title}>{title}</Text>
      <Text style={styles.text}>{text}</Text>
      {children}
      <Button
        kind="quiet"
        label={help}
        onPress={() =>
          router.push({ pathname: '/passenger/(tabs)/profile/support', params: { rideId } })
        }
      />
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  block: {
    ...bordered(c),
    gap: 10,
    padding: 14,
    borderRadius: radius.lg,
  },
  question: { gap: 10 },
  title: { ...texts.section, color: c.text },
  text: { ...texts.body, lineHeight: 19, color: c.muted },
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
