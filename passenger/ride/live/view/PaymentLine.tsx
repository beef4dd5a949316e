import { useRouter } from 'expo-router';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { Press } from '@/core/ui/Press';
import { SwitchIcon } from '@/core/ui/SwitchIcon';
import { codeOf } from '@/domain/tripPayment';

import { RidePaymentLifecycleCard } from '../../payment/RidePaymentLifecycleCard';
import { RidePaymentSummaryCard } from '../../payment/RidePaymentSummaryCard';
import { useRide, useRideActions } from '../rideContext';
import { canBoardByPosition, paymentView } from './texts';

/** Says what the passenger has to pay, or that there is nothing to pay yet. */
export function PaymentLine() {
  const { styles } = useThemed(sheet);
  const view = useRide(paymentView);
  if (!view) return null;
  return view === 'CARD' ? <PaymentCard compact /> : <Text style={styles.line}>{view}</Text>;
}

/** How the ride is paid, and the state of that payment. */
export function PaymentCard({ compact = false }: { compact?: boolean }) {
  const router = useRouter();
  const { open } = useRideActions();
  const ride = useRide((state) => state.ride);
  const order = useRide((state) => state.order);
  const isLoading = useRide(({ orderIsLoading }) => orderIsLoading);
  const error = useRide(({ orderError }) => orderError);
  if (!ride) return null;
  if (codeOf(ride.paymentMethod) !== 'PAGO_MOVIL') {
    return <RidePaymentLifecycleCard compact={compact} ride={ride} />;
  }
  const isOver = ride.status === 'COMPLETED';
  // The sheet could only say that the order has expired. The past ride's own page can renew it.
  const isRenewable = isOver && codeOf(order?.status) === 'EXPIRED';
  const params = { requestId: ride.id, pay: '1' };
  return (
    <RidePaymentSummaryCard
      compact={compact}
      payment={order}
      loading={isLoading}
      error={error}
      fallbackAmountVes={ride.paymentAmountVes}
      completed={isOver}
      onPress={() =>
        isRenewable
          ? router.push({ pathname: '/passenger/(tabs)/shared', params })
          : open('payment')
      }
    />
  );
}

/**
 * Lets the passenger board without the driver's confirmation. They allow Kelto to charge the fare
 * when it detects them aboard.
 */
export function AutoBoardingSwitch() {
  const { styles, colors } = useThemed(sheet);
  const { toggleAutoBoarding } = useRideActions();
  const isOffered = useRide(canBoardByPosition);
  const isOn = useRide(({ ride, autoBoardingRideId }) => autoBoardingRideId === ride?.id);
  const isFree = useRide(({ ride }) => ride?.freeRide === true);
  if (!isOffered) return null;
  const means = isFree ? 'viaje gratis' : 'saldo';
  return (
    <Press
      accessibilityRole="switch"
      accessibilityLabel="Abordaje automático por GPS"
      aria-checked={isOn}
      onPress={toggleAutoBoarding}
      style={styles.toggle}
    >
      <SwitchIcon isOn={isOn} size={28} color={isOn ? colors.green : colors.muted} />
      <View style={styles.words}>
        <Text style={styles.title}>Abordaje automático por GPS</Text>
        <Text style={styles.text}>
          {isOn
            ? `Activo mientras usas esta pantalla. Se aplica el ${means} al detectar que viajas en tu KELTO.`
            : `Opcional: autoriza aplicar tu ${means} si KELTO detecta el abordaje. También puede confirmarlo el conductor.`}
        </Text>
      </View>
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  line: {
    paddingHorizontal: 12,
    paddingVertical: 10,
    fontFamily: fonts.bold,
    fontSize: 12.5,
    textAlign: 'center',
    color: c.text,
  },
  toggle: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minHeight: 48,
    padding: 10,
    borderRadius: 14,
    backgroundColor: c.surfaceAlt,
  },
  words: { flex: 1, minWidth: 0 },
  title: { fontFamily: fonts.bold, fontSize: 13, color: c.text },
  text: { fontFamily: fonts.medium, fontSize: 11.5, lineHeight: 16, color: c.muted },
}));
