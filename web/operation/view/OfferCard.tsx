import { StyleSheet, View, type ViewProps } from 'react-native';

import type { JourneyCandidate } from '@/domain/journeys';
import { offerDropoff, offerPickup, offerSeconds, offerTitle } from '@/driver/dispatch/offerLabels';
import { keltoPaymentAmount, keltoPaymentLabel } from '@/driver/journey/paymentTexts';

import { isOperable } from '../figures';
import { useActions, useDay } from './context';
import { Box, Button } from './pieces';

interface Props {
  offer: JourneyCandidate;
  onLayout?: ViewProps['onLayout'];
}

/** One offer, with the buttons to accept or refuse it. */
export function OfferCard({ offer, onLayout }: Props) {
  const { accept, reject } = useActions();
  const seconds = useDay(({ nowMs }) => offerSeconds(offer, nowMs));
  const rests = useDay((state) => state.busy || !isOperable(state));
  const { pickupEtaMinutes, partySize, passengerName, pickup, paymentMethod } = offer;
  return (
    <Box
      onLayout={onLayout}
      kicker={`${offerTitle(offer)}${seconds === null ? '' : ` · ${seconds} s`}`}
      title={`${pickupEtaMinutes} min · ${partySize} puestos · ${keltoPaymentAmount(offer)}`}
      lines={[
        passengerName || 'Pasajero KELTO',
        `${offerPickup(offer)}: ${pickup.label}`,
        `Bajada: ${offerDropoff(offer)}`,
        `${keltoPaymentLabel(paymentMethod)} · Desvío +${offer.detourMinutes} min`,
      ]}
    >
      <View style={styles.row}>
        <Button
          label="Aceptar"
          disabled={rests}
          onPress={() => accept(offer)}
          style={styles.wide}
        />
        <Button
          kind="quiet"
          label="Rechazar"
          disabled={rests}
          onPress={() => reject(offer)}
          style={styles.wide}
        />
      </View>
    </Box>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: 8, marginTop: 4 },
  wide: { flex: 1 },
});
