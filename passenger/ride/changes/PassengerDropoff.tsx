import { useState } from 'react';

import { tell } from '@/core/api/tell';
import { useColors } from '@/core/theme/passengerTheme';
import { Spinner } from '@/core/ui/Spinner';
import { SwitchIcon } from '@/core/ui/SwitchIcon';
import type { RideRequest } from '@/domain/rides';

import { ridePath } from '../ridePath';
import { TripAlert, TripCard, TripRow } from './TripCard';
import { useDropoffDetection } from './useDropoffDetection';
import { type TripProps, useTripAction } from './useTripAction';
import { useTripQuestion } from './useTripQuestion';

const OFFER =
  'Opcional · Con GPS preciso, KELTO puede liberar automáticamente tu puesto individual pagado. Solo mientras usas esta pantalla.';

const isReported = ({ quickTarget }: RideRequest) =>
  Boolean(quickTarget.dropoffVerification.reportedAt);

/**
 * Lets a passenger with a free drop-off report that they have got off, or have the phone detect it.
 */
export function PassengerDropoff(props: TripProps) {
  const { ride, refresh } = props;
  const colors = useColors();
  const [hasReported, setReported] = useState(false);
  const [isDetecting, setDetecting] = useState(false);
  const askFirst = useTripQuestion();
  const { busy, error, perform } = useTripAction(props, 'No pudimos registrar tu aviso.');
  const isEligible = ride.status === 'PICKED_UP' && ride.quickTarget.flexibleDropoff;
  const isDone = hasReported || isReported(ride);
  const detection = useDropoffDetection(ride.id, isDetecting && isEligible && !isDone, refresh);
  if (!isEligible) return null;

  const report = () =>
    perform(async () => {
      const answer = await tell<{ status?: string; reportedAt?: string } | null>(
        ridePath(ride.id, 'confirm-dropoff'),
        {},
        { once: true },
      );
      if (answer?.status !== 'AWAITING_DRIVER' || !answer.reportedAt) {
        throw new Error('No pudimos verificar la confirmación.');
      }
      setReported(true);
      await refresh().catch(() => undefined);
    }, isReported);
  const ask = () =>
    askFirst(
      'Confirmar bajada',
      'Confirma únicamente cuando todas las personas de tu reserva hayan bajado. Si todavía estás a bordo, cancela.',
      [
        { text: 'Cancelar', style: 'cancel' },
        { text: 'Ya nos bajamos', onPress: () => void report() },
      ],
    );

  if (isDone) {
    return (
      <TripCard
        icon="checkmark"
        tone="done"
        title="Aviso de bajada enviado"
        text="Esperando que el conductor registre tu bajada y cierre el viaje."
      />
    );
  }
  const isSuggested = Boolean(ride.quickTarget.dropoffVerification.suggestedAt);
  return (
    <TripCard error={error}>
      {isSuggested && <TripAlert text="Posible bajada detectada por GPS" />}
      <TripRow
        flat
        icon="footsteps-outline"
        title={busy ? 'Enviando aviso…' : 'Ya me bajé'}
        text="Avísale al conductor para cerrar el viaje."
        disabled={busy}
        end={busy ? <Spinner size="small" color={colors.tealDark} /> : undefined}
        onPress={ask}
      />
      <TripRow
        flat
        role="switch"
        aria-checked={isDetecting}
        icon="locate-outline"
        title={isDetecting ? 'Desactivar detección GPS' : 'Detectar y registrar mi bajada con GPS'}
        text={isDetecting ? detection || 'Esperando GPS preciso…' : OFFER}
        end={
          <SwitchIcon
            isOn={isDetecting}
            size={28}
            color={isDetecting ? colors.green : colors.muted}
          />
        }
        onPress={() => setDetecting(!isDetecting)}
      />
    </TripCard>
  );
}
