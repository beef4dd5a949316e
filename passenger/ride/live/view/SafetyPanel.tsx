import { useRouter } from 'expo-router';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Button } from '@/core/ui/Button';
import { Icon } from '@/core/ui/Icon';
import type { PressProps } from '@/core/ui/Press';
import { useWordRoom } from '@/passenger/kit/useWordRoom';

import { sosOf } from '../figures';
import { useRide, useRideActions } from '../rideContext';

/** Opens the support page or, after a call for help, the chat of this ride's case. */
export function useSupport() {
  const router = useRouter();
  const { shutWhenLeft } = useRideActions();
  const ticket = useRide((state) => sosOf(state)?.answer?.supportTicketId);
  const openSupport = () => {
    shutWhenLeft('safety');
    router.push('/passenger/(tabs)/profile/support');
  };
  return {
    openSupport,
    openUrgentChat() {
      if (!ticket) return openSupport();
      shutWhenLeft('safety');
      return router.push({
        pathname: '/passenger/(tabs)/profile/support/[id]',
        params: { id: ticket },
      });
    },
  };
}

/** Access to help while the passenger is aboard. */
export function SafetyPanel() {
  const { styles, colors } = useThemed(sheet);
  const { openSupport, openUrgentChat } = useSupport();
  const isRaised = useRide((state) => Boolean(sosOf(state)?.answer));
  const isLive = useRide((state) => state.isLive);
  const room = useWordRoom(100);
  return (
    <View style={[styles.panel, isRaised && styles.raised]}>
      <View style={styles.row}>
        <Icon
          name={isRaised ? 'alert-circle' : 'shield-checkmark'}
          size={21}
          color={isRaised ? colors.danger : colors.green}
        />
        <Text style={[styles.title, room]}>
          {isRaised ? 'SOS activado' : 'Seguimiento de seguridad activo'}
        </Text>
        {!isRaised && (
          <View style={styles.row}>
            <View
              style={[styles.dot, { backgroundColor: isLive ? colors.green : colors.warning }]}
            />
            <Text style={styles.live}>{isLive ? 'EN VIVO' : 'ACTUALIZANDO'}</Text>
          </View>
        )}
      </View>
      <Text style={styles.text}>
        {isRaised
          ? 'Se creó un caso urgente con los datos de este viaje. Puedes abrir el chat de inmediato.'
          : 'Kelto mantiene actualizado el recorrido y la ubicación del vehículo. Nuestro equipo puede usar estos datos si activas SOS o contactas soporte.'}
      </Text>
      <View style={styles.row}>
        <Button
          kind="quiet"
          icon="chatbubble-ellipses-outline"
          label={isRaised ? 'Chat urgente' : 'Chat soporte'}
          onPress={isRaised ? openUrgentChat : openSupport}
          style={[styles.button, room]}
        />
        <SosButton style={[styles.button, room]} />
      </View>
    </View>
  );
}

export function SosButton({ style }: Pick<PressProps, 'style'>) {
  const { open } = useRideActions();
  const isRaised = useRide((state) => Boolean(sosOf(state)?.answer));
  return (
    <Button
      kind="danger"
      icon="warning"
      label={isRaised ? 'SOS activo' : 'SOS'}
      onPress={() => open('safety')}
      style={style}
    />
  );
}

const sheet = createThemedStyleSheet((c) => ({
  panel: {
    ...bordered(c),
    gap: 8,
    padding: 12,
    borderRadius: 16,
  },
  raised: { borderColor: c.danger, backgroundColor: c.dangerSoft },
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  title: { flex: 1, fontFamily: fonts.black, fontSize: 13, color: c.text },
  dot: { width: 8, height: 8, borderRadius: 4 },
  live: { fontFamily: fonts.black, fontSize: 10, color: c.muted },
  text: { fontFamily: fonts.medium, fontSize: 12, lineHeight: 17, color: c.muted },
  button: { flex: 1 },
}));
