import { Text, View } from 'react-native';

import { createThemedStyleSheet, radius, useThemed } from '@/core/theme/passengerTheme';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { texts } from '@/core/ui/texts';
import type { RideRequest } from '@/domain/rides';
import { hasMissedPickup } from '@/passenger/ride/rideFacts';

type Words = [icon: IconName, eyebrow: string, title: string, text: string];

const SEARCHING: Words = [
  'search',
  'BUSCANDO',
  'Buscando tu Kelto',
  'Te avisaremos apenas encontremos un vehículo compatible.',
];
const WAITING: Words = [
  'time-outline',
  'EN ESPERA',
  'Esperando un Kelto disponible',
  'Tu solicitud sigue activa. Te avisaremos cuando haya un vehículo compatible.',
];
const MISSED: Words = [
  'alert-circle',
  'REVISA TU VIAJE',
  '¿Tu KELTO pasó de largo?',
  'Puedes cancelar o buscar otro.',
];
const PHASES: Partial<Record<string, Words>> = {
  SEARCHING,
  MATCHED: ['car', 'KELTO ASIGNADO', 'Tu Kelto va por ti', 'Sigue su llegada desde Viajar.'],
  DRIVER_NEAR: [
    'navigate',
    'ESTÁ CERCA',
    'Tu Kelto está llegando',
    'Quédate atento en el punto de recogida.',
  ],
  DRIVER_ARRIVED: [
    'location',
    'YA LLEGÓ',
    'Tu Kelto te espera',
    'Ve al punto de encuentro. Tu conductor confirmará el abordaje.',
  ],
  IN_PROGRESS: [
    'navigate-circle',
    'EN CAMINO',
    'Ya estás en tu Kelto',
    'Sigue tu recorrido y tu bajada en tiempo real.',
  ],
  NEAR_DESTINATION: [
    'flag',
    'CASI LLEGAS',
    'Tu bajada está cerca',
    'Prepárate para finalizar el recorrido.',
  ],
};

type Phased = Pick<RideRequest, 'status' | 'ridePhase'>;

/** The phase that the card shows. The status takes precedence where the phase lags behind it. */
export function shownPhase({ status, ridePhase }: Phased): string {
  const phase = (ridePhase || status || 'SEARCHING').toUpperCase();
  if (status === 'PICKED_UP') return phase === 'NEAR_DESTINATION' ? phase : 'IN_PROGRESS';
  return status === 'MATCHED' && phase === 'SEARCHING' ? 'MATCHED' : phase;
}

interface Props {
  request: RideRequest;
  /** Whether a trayecto is near the passenger, even if it has no vehicles now. */
  hasAvailableKelto: boolean;
  onPress: () => void;
}

export function ActiveRideHomeCard({ request, hasAvailableKelto, onPress }: Props) {
  const { styles, colors } = useThemed(sheet);
  const phase = shownPhase(request);
  const isWaiting = phase === 'SEARCHING' && !hasAvailableKelto;
  const own = isWaiting ? WAITING : (PHASES[phase] ?? SEARCHING);
  const [icon, eyebrow, title, text] = hasMissedPickup(request) ? MISSED : own;
  return (
    <Press onPress={onPress} style={styles.card}>
      <View style={styles.tile}>
        <Icon name={icon} size={22} color={colors.onLime} />
      </View>
      <View style={styles.texts}>
        <Text style={styles.eyebrow}>{eyebrow}</Text>
        <Text style={styles.title}>{title}</Text>
        <Text style={styles.text}>{text}</Text>
        {!!request.destinationLabel && (
          <Text numberOfLines={1} style={styles.place}>
            {request.destinationLabel}
          </Text>
        )}
      </View>
      <Icon name="chevron-forward" size={20} color={colors.muted} />
    </Press>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    padding: 12,
    borderRadius: radius.lg,
    borderWidth: 1,
    borderColor: c.limeDark,
    backgroundColor: c.sky,
  },
  tile: {
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.md,
    backgroundColor: c.lime,
  },
  texts: { flex: 1, minWidth: 0, gap: 1 },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  title: { ...texts.section, color: c.text },
  text: { ...texts.note, color: c.muted },
  place: { ...texts.label, color: c.text },
}));
