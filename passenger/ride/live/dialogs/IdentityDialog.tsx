import { Text } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { Button } from '@/core/ui/Button';
import { Sheet } from '@/core/ui/Sheet';

import { RideVehicleIdentity } from '../../map/RideVehicleIdentity';
import { driverPhoneOf } from '../figures';
import { useRide, useRideActions } from '../rideContext';
import { meetingPlace } from '../view/texts';

/** What the passenger should compare with the vehicle that stops. */
export function IdentityDialog() {
  const { styles } = useThemed(sheet);
  const { shut, callDriver } = useRideActions();
  const journey = useRide(({ ride }) => ride?.matchedJourney);
  const isOpen = useRide(({ dialogs }) => dialogs.includes('identity'));
  const place = useRide(meetingPlace);
  const hasPhone = useRide(({ ride }) => driverPhoneOf(ride) !== '');
  const close = () => shut('identity');
  return (
    <Sheet
      open={isOpen && Boolean(journey?.unit)}
      title="Así reconoces tu Kelto"
      closeLabel="Cerrar identificación"
      onClose={close}
    >
      <RideVehicleIdentity unit={journey?.unit} driver={journey?.driver} />
      {!!place && <Text style={styles.text}>{`Punto de recogida: ${place}`}</Text>}
      {hasPhone && (
        <Button
          kind="quiet"
          icon="call"
          label="Llamar al conductor"
          onPress={() => void callDriver()}
        />
      )}
      <Button label="Entendido" onPress={close} />
    </Sheet>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  text: { fontFamily: fonts.bold, fontSize: 13, lineHeight: 18, color: c.text },
}));
