import { StyleSheet, Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { localTime } from '@/core/tools/localTime';
import { ANNOUNCED_NEWS } from '@/core/ui/announced';
import { bordered } from '@/core/ui/bordered';
import { FirstMoment } from '@/core/ui/FirstMoment';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { theTime } from '@/domain/venezuelaTime';

import { isPickupMissed, showsPaidDialog, silentSince } from '../figures';
import { useRide, useRideActions } from '../rideContext';

interface Props {
  /** The screen's message, or an empty text. */
  message: string;
  onDismiss: () => void;
}

/**
 * The message bar at the bottom of the map, where it covers neither the texts above nor the button
 * beside it.
 */
export function Notice(props: Props) {
  const { styles } = useThemed(sheet);
  // The panel's header already announces these two.
  const isInHead = useRide((state) => isPickupMissed(state) || silentSince(state) !== null);
  return (
    <View {...(!isInHead && ANNOUNCED_NEWS)} pointerEvents="box-none" style={styles.place}>
      <News {...props} />
    </View>
  );
}

/** Shows only the most important message. */
function News({ message, onDismiss }: Props) {
  const { colors } = useThemed(sheet);
  const { requestCancelRide, dismissPaidNotice } = useRideActions();
  const isMissed = useRide(isPickupMissed);
  const silence = useRide(silentSince);
  const isPaid = useRide((state) => state.paidNoticeIsWanted && !showsPaidDialog(state));
  const isFromBalance = useRide(
    ({ ride }) => ride?.paymentMethod === 'KELTO_BALANCE' && !ride.freeRide,
  );
  if (isMissed) {
    return (
      <Line
        icon="alert-circle"
        color={colors.danger}
        text="¿Tu KELTO pasó de largo? Toca para cancelar o buscar otro."
        end="chevron-forward"
        label="Revisar recogida incumplida"
        onPress={requestCancelRide}
      />
    );
  }
  if (silence) {
    return (
      <Line
        icon="cloud-offline-outline"
        color={colors.danger}
        text={`Sin noticias de tu KELTO desde ${theTime(localTime(silence))} Toca para cancelar o buscar otro.`}
        end="chevron-forward"
        label="Revisar viaje sin noticias"
        onPress={requestCancelRide}
      />
    );
  }
  if (message) {
    return (
      <Line icon="information-circle" color={colors.blueText} text={message} onPress={onDismiss} />
    );
  }
  if (!isPaid) return null;
  return (
    <Line
      icon="checkmark-circle"
      color={colors.green}
      text={
        isFromBalance
          ? 'Pago confirmado · Saldo KELTO aplicado. No debes pagar de nuevo.'
          : 'Pago confirmado por KELTO'
      }
      onPress={dismissPaidNotice}
    />
  );
}

interface LineProps {
  icon: IconName;
  color: string;
  text: string;
  end?: IconName;
  label?: string;
  onPress: () => void;
}

function Line({ icon, color, text, end = 'close', label = 'Cerrar aviso', onPress }: LineProps) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View style={styles.notice}>
      <Icon name={icon} size={19} color={color} />
      <Text numberOfLines={4} style={styles.text}>
        {text}
      </Text>
      <Icon name={end} size={17} color={colors.muted} />
      {/* The button covers the text instead of containing it, since screen readers don't
          announce new text inside a button. */}
      <Press accessibilityLabel={label} onPress={onPress} style={StyleSheet.absoluteFill} />
      {/* The bar may appear under a finger that is moving the map. */}
      <FirstMoment of={text} />
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  place: { position: 'absolute', zIndex: 20, bottom: 10, left: 8, right: 64 },
  notice: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 9,
    minHeight: 48,
    paddingHorizontal: 12,
    paddingVertical: 8,
    borderRadius: 14,
  },
  text: { flex: 1, fontFamily: fonts.bold, fontSize: 12.5, lineHeight: 17, color: c.text },
}));
