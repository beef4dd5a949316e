import { useRouter } from 'expo-router';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { Button } from '@/core/ui/Button';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { Sheet } from '@/core/ui/Sheet';
import { CANCEL_REASONS, type CancelReason } from '@/domain/rides';

import { canSearchAgain, isDriverWaiting } from '../figures';
import { useRide, useRideActions } from '../rideContext';

const LABELS: Record<CancelReason, string> = {
  DRIVER_PASSED: 'El conductor pasó de largo',
  DRIVER_NOT_ARRIVED: 'El conductor no llegó',
  VEHICLE_NOT_FOUND: 'No encontré el vehículo',
  DELAY: 'Está tardando demasiado',
  PERSONAL: 'Ya no necesito viajar',
  OTHER: 'Otro motivo',
};
const REPORTS: readonly string[] = ['DRIVER_PASSED', 'DRIVER_NOT_ARRIVED', 'VEHICLE_NOT_FOUND'];

/**
 * The largest text scale of the button for another search. Above it, the buttons would leave no
 * room for the reasons.
 */
const LARGEST = 1.3;

/** Asks before a ride is cancelled, so that nobody does it by mistake. */
export function CancelDialog() {
  const { styles } = useThemed(sheet);
  const router = useRouter();
  const { shut, cancelSearch } = useRideActions();
  const isOpen = useRide(({ dialogs }) => dialogs.includes('cancel'));
  const hasArrived = useRide(isDriverWaiting);
  const mayTellWhy = useRide(({ ride }) => ride?.status === 'MATCHED' && !ride.demo);
  const mayGoOn = useRide(canSearchAgain);
  const isCancelling = useRide(({ cancelling }) => cancelling);
  const stay = () => !isCancelling && shut('cancel');

  async function searchAgain() {
    const params = await cancelSearch(true);
    if (params) router.replace({ pathname: '/passenger/automatic-request', params });
  }

  return (
    <Sheet
      open={isOpen}
      eyebrow="CANCELAR VIAJE"
      title={hasArrived ? '¿Cancelar aunque tu Kelto ya llegó?' : '¿Quieres cancelar este viaje?'}
      busy={isCancelling}
      onClose={stay}
      footer={
        <>
          <Button label="Seguir con mi viaje" disabled={isCancelling} onPress={stay} />
          {mayGoOn && (
            <Press disabled={isCancelling} onPress={searchAgain} style={styles.again}>
              <Text maxFontSizeMultiplier={LARGEST} style={styles.againTitle}>
                Cancelar y buscar otro KELTO
              </Text>
              <Text maxFontSizeMultiplier={LARGEST} style={styles.againText}>
                Si corresponde, el pago vuelve a tu saldo antes de buscar.
              </Text>
            </Press>
          )}
          <Button
            kind="danger"
            label={isCancelling ? 'Cancelando…' : 'Sí, cancelar'}
            waiting={isCancelling}
            disabled={isCancelling}
            onPress={() => void cancelSearch()}
          />
        </>
      }
    >
      <Text style={styles.text}>
        {hasArrived
          ? 'El conductor ya está en el punto de recogida. Si cancelas, liberaremos tu puesto y notificaremos al conductor.'
          : 'Todavía no has abordado. Liberaremos tu puesto y notificaremos al conductor inmediatamente.'}
      </Text>
      {mayTellWhy && <Reasons disabled={isCancelling} />}
    </Sheet>
  );
}

function Reasons({ disabled }: { disabled: boolean }) {
  const { styles, colors } = useThemed(sheet);
  const { chooseCancelReason } = useRideActions();
  const reason = useRide(({ cancelReason }) => cancelReason);
  return (
    <View style={styles.reasons}>
      <Text style={styles.heading}>Motivo de cancelación (opcional)</Text>
      {CANCEL_REASONS.map((id) => (
        <Press
          key={id}
          accessibilityRole="radio"
          aria-checked={id === reason}
          disabled={disabled}
          onPress={() => chooseCancelReason(id)}
          style={styles.reason}
        >
          <Icon
            name={id === reason ? 'radio-button-on' : 'radio-button-off'}
            size={19}
            color={id === reason ? colors.blueText : colors.muted}
          />
          <Text style={styles.reasonWord}>{LABELS[id]}</Text>
        </Press>
      ))}
      {REPORTS.includes(reason) && (
        <Text style={styles.text}>
          KELTO registrará el reporte para revisión. No necesitas esperar la revisión para cancelar.
        </Text>
      )}
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  text: { fontFamily: fonts.medium, fontSize: 13, lineHeight: 18, color: c.muted },
  heading: { fontFamily: fonts.bold, fontSize: 12.5, color: c.text },
  reasons: { gap: 2 },
  reason: { flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 44 },
  reasonWord: { flex: 1, fontFamily: fonts.medium, fontSize: 13.5, color: c.text },
  again: {
    gap: 2,
    minHeight: 54,
    justifyContent: 'center',
    paddingHorizontal: 14,
    paddingVertical: 7,
    borderWidth: 1,
    borderRadius: 14,
    borderColor: c.line,
    backgroundColor: c.surfaceAlt,
  },
  againTitle: { fontFamily: fonts.bold, fontSize: 13.5, textAlign: 'center', color: c.text },
  againText: { fontFamily: fonts.medium, fontSize: 11.5, textAlign: 'center', color: c.muted },
}));
