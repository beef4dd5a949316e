import type { ReactNode } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { IconButton } from '@/core/ui/IconButton';
import { Press } from '@/core/ui/Press';

import { VehiclePhotoOrIcon } from '../../VehiclePhotoOrIcon';
import { driverPhoneOf, vehicleOf } from '../figures';
import { useRide, useRideActions } from '../rideContext';

/** The driver and the vehicle that the passenger should look out for. */
export function DriverStrip() {
  const { styles } = useThemed(sheet);
  const isMatched = useRide(({ ride }) => Boolean(ride?.matchedJourney));
  const driver = useRide(({ ride }) => ride?.matchedJourney?.driver?.user?.name);
  const { plate, model } = useRide(({ ride }) => vehicleOf(ride));
  if (!isMatched) return null;
  return (
    <View style={styles.divided}>
      <IdentityStrip
        label="Ver identificación del conductor"
        title={driver || 'Tu conductor'}
        text={`${plate || 'Placa por confirmar'} · ${model}`}
      >
        <CallButton />
        <FavoriteButton />
      </IdentityStrip>
    </View>
  );
}

/**
 * The largest text scale. Above it, a name would break in the middle of a word beside the buttons,
 * and the plate would be cut off.
 */
const LARGEST = 1.5;

interface StripProps {
  label: string;
  title: string;
  text: string;
  /** Buttons at the end. */
  children: ReactNode;
}

/**
 * The vehicle's photo with two texts. A tap opens everything that helps to recognise the vehicle.
 */
export function IdentityStrip({ label, title, text, children }: StripProps) {
  const { styles } = useThemed(sheet);
  const { open } = useRideActions();
  const { photo } = useRide(({ ride }) => vehicleOf(ride));
  return (
    <View style={styles.strip}>
      <Press
        accessibilityLabel={label}
        accessibilityValue={{ text: `${title}. ${text}` }}
        onPress={() => open('identity')}
        style={styles.identity}
      >
        <VehiclePhotoOrIcon uri={photo} style={styles.photo} size={21} />
        <View style={styles.words}>
          <Text numberOfLines={2} maxFontSizeMultiplier={LARGEST} style={styles.title}>
            {title}
          </Text>
          <Text numberOfLines={1} maxFontSizeMultiplier={LARGEST} style={styles.text}>
            {text}
          </Text>
          <Text style={styles.hint}>Ver vehículo y conductor</Text>
        </View>
      </Press>
      {children}
    </View>
  );
}

export function CallButton() {
  const { callDriver } = useRideActions();
  const hasPhone = useRide(({ ride }) => driverPhoneOf(ride) !== '');
  if (!hasPhone) return null;
  return <IconButton icon="call" label="Llamar al conductor" onPress={() => void callDriver()} />;
}

export function FavoriteButton() {
  const { colors } = useThemed(sheet);
  const { toggleFavoriteDriver } = useRideActions();
  const id = useRide(({ ride }) => ride?.matchedJourney?.driver?.id);
  const isFavorite = useRide(({ favoriteDriverIds }) => favoriteDriverIds.includes(id ?? ''));
  const isSending = useRide(({ isSendingFavorite }) => isSendingFavorite);
  if (!id) return null;
  return (
    <IconButton
      icon={isFavorite ? 'heart' : 'heart-outline'}
      label="Conductor favorito"
      aria-selected={isFavorite}
      color={isFavorite ? colors.danger : colors.text}
      disabled={isSending}
      onPress={() => void toggleFavoriteDriver()}
    />
  );
}

const sheet = createThemedStyleSheet((c) => ({
  divided: { borderTopWidth: 1, borderColor: c.line, backgroundColor: c.surface },
  strip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    paddingHorizontal: 10,
    paddingVertical: 8,
  },
  identity: { flex: 1, minWidth: 0, flexDirection: 'row', alignItems: 'center', gap: 9 },
  photo: { width: 46, height: 46, borderRadius: 14 },
  words: { flex: 1, minWidth: 0 },
  title: { fontFamily: fonts.black, fontSize: 14, color: c.text },
  text: { fontFamily: fonts.bold, fontSize: 12, color: c.text },
  hint: { fontFamily: fonts.medium, fontSize: 11, color: c.blueText },
}));
