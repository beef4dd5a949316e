import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { IconButton } from '@/core/ui/IconButton';
import { Press } from '@/core/ui/Press';

import { VehiclePhotoOrIcon } from '../../VehiclePhotoOrIcon';
import { driverPhoneOf, vehicleOf } from '../figures';
import { useRide, useRideActions } from '../rideContext';

/** Whom to look out for. */
export function DriverStrip() {
  const { styles, colors } = useThemed(sheet);
  const { open, callDriver, toggleFavoriteDriver } = useRideActions();
  const driver = useRide(({ ride }) => ride?.matchedJourney?.driver);
  const isMatched = useRide(({ ride }) => Boolean(ride?.matchedJourney));
  const { name, plate, photo } = useRide(({ ride }) => vehicleOf(ride));
  const hasPhone = useRide(({ ride }) => driverPhoneOf(ride) !== '');
  const isFavorite = useRide(({ favoriteDriverIds }) =>
    favoriteDriverIds.includes(driver?.id ?? ''),
  );
  const isSending = useRide(({ favoriteIsSent }) => favoriteIsSent);
  if (!isMatched) return null;
  return (
    <View style={styles.strip}>
      <Press
        accessibilityLabel="Ver identificación del conductor"
        accessibilityValue={{ text: `${driver?.user?.name ?? ''}. ${plate}. ${name}` }}
        onPress={() => open('identity')}
        style={styles.identity}
      >
        <View style={styles.picture}>
          <VehiclePhotoOrIcon uri={photo} style={styles.photo} size={21} />
        </View>
        <View style={styles.words}>
          <Text numberOfLines={2} style={styles.name}>
            {driver?.user?.name || 'Tu conductor'}
          </Text>
          <Text numberOfLines={1} style={styles.vehicle}>
            {`${plate || 'Placa por confirmar'} · ${name}`}
          </Text>
          <Text style={styles.hint}>Ver vehículo y conductor</Text>
        </View>
      </Press>
      {hasPhone && (
        <IconButton icon="call" label="Llamar al conductor" onPress={() => void callDriver()} />
      )}
      {!!driver?.id && (
        <IconButton
          icon={isFavorite ? 'heart' : 'heart-outline'}
          label="Conductor favorito"
          aria-selected={isFavorite}
          color={isFavorite ? colors.danger : colors.text}
          disabled={isSending}
          onPress={() => void toggleFavoriteDriver()}
        />
      )}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  strip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingHorizontal: 10,
    paddingVertical: 8,
    borderTopWidth: 1,
    borderColor: c.line,
    backgroundColor: c.surface,
  },
  identity: { flex: 1, minWidth: 0, flexDirection: 'row', alignItems: 'center', gap: 9 },
  picture: {
    width: 46,
    height: 46,
    borderRadius: 14,
    overflow: 'hidden',
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: '#E2F2B7',
    __keltoFixedColors: true,
  },
  photo: { width: 46, height: 46 },
  words: { flex: 1, minWidth: 0 },
  name: { fontFamily: fonts.black, fontSize: 14, color: c.text },
  vehicle: { fontFamily: fonts.bold, fontSize: 12, color: c.text },
  hint: { fontFamily: fonts.medium, fontSize: 11, color: c.blueText },
}));
