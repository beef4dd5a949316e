import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { Button } from '@/core/ui/Button';
import { DialogCard, DialogHead } from '@/core/ui/DialogCard';
import { Icon } from '@/core/ui/Icon';

import { routeFigures } from '../../directions';
import { VehiclePhotoOrIcon } from '../../VehiclePhotoOrIcon';
import { formatWalkingDistance } from '../../walk/navigation';
import {
  driverPhoneOf,
  isAtMeetingPoint,
  isWalking,
  metersToMeetingPoint,
  pickupWait,
  rideStage,
  showsLiveView,
  vehicleOf,
} from '../figures';
import { useRide, useRideActions } from '../rideContext';
import type { LiveRideState } from '../state';
import { meetingPlace } from '../view/texts';

function arrivalText(state: LiveRideState): string {
  if (!isWalking(state) || isAtMeetingPoint(state)) {
    return 'Estás en el punto de recogida. El conductor confirmará cuando estés a bordo.';
  }
  const meters = routeFigures(state.walk.route).meters || metersToMeetingPoint(state);
  return `Tu Kelto ya llegó. Sigue la navegación: te faltan ${formatWalkingDistance(meters)} para llegar al punto.`;
}

/**
 * Says that the driver is waiting. It is only for rides that the live view can't show, since that
 * view says it itself.
 */
export function ArrivalDialog() {
  const { styles, colors } = useThemed(sheet);
  const { dismissArrival, callDriver } = useRideActions();
  const isOpen = useRide(
    (state) =>
      state.arrivalIsShown && !showsLiveView(state) && rideStage(state) === 'DRIVER_ARRIVED',
  );
  const { plate, model, color, photo } = useRide(({ ride }) => vehicleOf(ride));
  const driver = useRide(({ ride }) => ride?.matchedJourney?.driver?.user?.name);
  const text = useRide(arrivalText);
  const { seconds, text: wait } = useRide(pickupWait);
  const place = useRide(meetingPlace);
  const hasPhone = useRide(({ ride }) => driverPhoneOf(ride) !== '');
  if (!isOpen) return null;
  return (
    <DialogCard title="Ya te está esperando" onBack={dismissArrival}>
      <DialogHead icon="car-sport" kicker="TU KELTO LLEGÓ" title="Ya te está esperando" />
      <View style={styles.row}>
        <VehiclePhotoOrIcon uri={photo} style={styles.photo} size={28} />
        <View style={styles.words}>
          <Text style={styles.plate}>{plate || 'Placa no disponible'}</Text>
          <Text style={styles.text}>{[model, color].filter(Boolean).join(' · ')}</Text>
          <Text style={styles.text}>{driver || 'Conductor Kelto'}</Text>
        </View>
      </View>
      <Text style={styles.text}>{text}</Text>
      <View style={[styles.wait, seconds === 0 && styles.over]}>
        <Text style={styles.label}>{seconds === 0 ? 'TIEMPO CUMPLIDO' : 'TIEMPO DE ESPERA'}</Text>
        <Text style={styles.plate}>{wait}</Text>
      </View>
      {!!place && (
        <View style={styles.row}>
          <Icon name="location" size={18} color={colors.green} />
          <Text style={[styles.text, styles.words]}>{place}</Text>
        </View>
      )}
      {hasPhone && (
        <Button
          kind="quiet"
          icon="call"
          label="Llamar al conductor"
          onPress={() => void callDriver()}
        />
      )}
      <Button icon="checkmark" label="Entendido" onPress={dismissArrival} />
    </DialogCard>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  row: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  photo: { width: 56, height: 56, borderRadius: 14 },
  words: { flex: 1, minWidth: 0 },
  plate: { fontFamily: fonts.black, fontSize: 18, color: c.text },
  text: { fontFamily: fonts.medium, fontSize: 13, lineHeight: 18, color: c.muted },
  wait: { alignItems: 'center', padding: 10, borderRadius: 14, backgroundColor: c.surfaceAlt },
  over: { backgroundColor: c.dangerSoft },
  label: { fontFamily: fonts.black, fontSize: 10, letterSpacing: 1, color: c.muted },
}));
