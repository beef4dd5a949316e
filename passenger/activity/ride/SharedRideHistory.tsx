import { Redirect, useLocalSearchParams, useRouter } from 'expo-router';
import { Text, View } from 'react-native';

import { isWaiting } from '@/core/data/useScreenQuery';
import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { messageOf } from '@/core/tools/useAction';
import { bordered } from '@/core/ui/bordered';
import { Button } from '@/core/ui/Button';
import { Icon } from '@/core/ui/Icon';
import { ProfilePageHeader } from '@/core/ui/ProfilePageHeader';
import { texts } from '@/core/ui/texts';
import { humanPlaceLabel } from '@/domain/placeLabels';
import type { RideRequest } from '@/domain/rides';
import { ErrorState } from '@/passenger/kit/ErrorState';
import { LoadingState } from '@/passenger/kit/LoadingState';
import { OfflineBar } from '@/passenger/kit/OfflineBar';
import { textParam } from '@/passenger/kit/routeParams';
import { Screen } from '@/passenger/kit/Screen';
import { useWordRoom } from '@/passenger/kit/useWordRoom';
import { paymentLifecycleCopy } from '@/passenger/ride/payment/paymentTexts';
import { RidePaymentSheet } from '@/passenger/ride/payment/RidePaymentSheet';

import { isCashMissing, paymentNote, rideTitle, surchargeNote } from './pastRide';
import { PaymentBlock } from './PaymentBlock';
import { TransferBlock } from './TransferBlock';
import { type RideHistory, useRideHistory } from './useRideHistory';

/** A past ride: where it went, how it was paid, and a way to pay what is still owed. */
export function SharedRideHistory() {
  const params = useLocalSearchParams<{ requestId?: string; pay?: string }>();
  const requestId = textParam(params.requestId);
  if (!requestId) return <Redirect href="/passenger/(tabs)/routes" />;
  return <PastRide key={requestId} requestId={requestId} opensPayment={params.pay === '1'} />;
}

function PastRide({ requestId, opensPayment }: { requestId: string; opensPayment: boolean }) {
  const router = useRouter();
  const history = useRideHistory(requestId, opensPayment);
  const { order } = history;
  const back = () => router.navigate('/passenger/(tabs)/activity');
  return (
    <Screen>
      <OfflineBar />
      <ProfilePageHeader
        title="Detalle del viaje"
        subtitle="Consulta tu recorrido y el estado del pago"
        onBack={back}
      />
      <Content history={history} onBack={back} />
      <RidePaymentSheet
        visible={history.isSheetOpen}
        completed
        payment={order.data}
        loading={order.isPending}
        // If the order can't be read, the sheet stays open and says so. Meanwhile, it offers
        // nothing to copy.
        error={order.isError ? messageOf(order.error, FAILED) : ''}
        onClose={history.closeSheet}
      />
    </Screen>
  );
}

const FAILED = 'No se pudo consultar el pago.';
const LIVE = ['MATCHED', 'SEARCHING', 'PICKED_UP'];

function Content({ history, onBack }: { history: RideHistory; onBack: () => void }) {
  const { styles } = useThemed(sheet);
  const router = useRouter();
  const { ride, isTransfer } = history;
  if (!ride.data) {
    return isWaiting(ride) ? (
      <LoadingState label="Cargando viaje…" />
    ) : (
      <ErrorState message={ride.error?.message} onRetry={() => void ride.refetch()} />
    );
  }
  const isFinished = ride.data.status === 'COMPLETED';
  const surcharge = isFinished && surchargeNote(ride.data);
  return (
    <View style={styles.page}>
      <RideHead ride={ride.data} />
      {isFinished && !isTransfer && <PaymentNote {...paymentNote(ride.data)} />}
      {isCashMissing(ride.data) && (
        <PaymentBlock
          {...paymentLifecycleCopy(ride.data)}
          help="Contactar soporte"
          rideId={ride.data.id}
        />
      )}
      {isTransfer && <TransferBlock history={history} ride={ride.data} />}
      {surcharge && <PaymentNote {...surcharge} />}
      {LIVE.includes(ride.data.status) && (
        <Button
          icon="navigate"
          label="Ver seguimiento activo"
          onPress={() => router.navigate('/passenger/(tabs)/routes')}
        />
      )}
      <Button kind="quiet" label="Volver a Actividad" onPress={onBack} />
    </View>
  );
}

function RideHead({ ride }: { ride: RideRequest }) {
  const { styles, colors } = useThemed(sheet);
  const isFinished = ride.status === 'COMPLETED';
  return (
    <View style={styles.card}>
      <View style={styles.icon}>
        <Icon
          name={isFinished ? 'checkmark' : 'car-sport-outline'}
          size={23}
          color={colors.tealDark}
        />
      </View>
      <View style={styles.words}>
        <Text accessibilityRole="header" style={styles.title}>
          {rideTitle(ride)}
        </Text>
        <Text style={styles.text}>
          {humanPlaceLabel(ride.originLabel, 'Recogida')} →{' '}
          {humanPlaceLabel(ride.destinationLabel, 'Destino')}
        </Text>
      </View>
    </View>
  );
}

interface PaymentNoteProps {
  title: string;
  method: string;
  amount: string;
  isFree?: boolean;
}

function PaymentNote({ title, method, amount, isFree }: PaymentNoteProps) {
  const { styles, colors } = useThemed(sheet);
  const room = useWordRoom(100);
  return (
    <View style={styles.card}>
      <View style={styles.icon}>
        <Icon name="wallet-outline" size={22} color={colors.tealDark} />
      </View>
      <View style={[styles.words, room]}>
        <Text style={styles.title}>{title}</Text>
        <Text style={styles.text}>{method}</Text>
      </View>
      {!isFree && <Text style={[styles.title, styles.amount]}>{amount}</Text>}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  page: { gap: 12 },
  card: {
    ...bordered(c),
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    gap: 12,
    padding: 14,
    borderRadius: radius.lg,
  },
  icon: {
    width: 46,
    height: 46,
    borderRadius: 15,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: c.sky,
  },
  words: { flex: 1, minWidth: 0, gap: 2 },
  amount: { marginLeft: 'auto' },
  title: { ...texts.section, color: c.text },
  text: { ...texts.body, lineHeight: 18, color: c.muted },
}));
