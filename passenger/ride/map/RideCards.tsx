import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon, type IconName } from '@/core/ui/Icon';
import { IconButton } from '@/core/ui/IconButton';
import { KeltoBrandMark } from '@/core/ui/KeltoBrandMark';
import { texts } from '@/core/ui/texts';

import { isWalking, rideStage, vehicleOf } from '../live/figures';
import { useRide, useRideActions } from '../live/rideContext';
import { CallButton, FavoriteButton, IdentityStrip } from '../live/view/DriverStrip';
import { Aboard, Cancel, Completion } from '../live/view/LiveRideView';
import { PaymentCard } from '../live/view/PaymentLine';
import type { Planner } from '../plan/planner';
import { meetingPointOf } from '../rideFacts';
import { isAboardStage } from '../stage';
import { type CardHead, dropoffRow, meetingGuide, pickupHead, tripHead } from './rideCardTexts';
import { RideVehicleIdentity } from './RideVehicleIdentity';

/**
 * Shows a ride as cards under the planner's map. This is for rides whose record doesn't say where
 * they start, which the live view needs to know.
 */
export function RideCards({ planner }: { planner: Planner }) {
  const { styles } = useThemed(sheet);
  const stage = useRide(rideStage);
  const isMatched = useRide(({ ride }) => Boolean(ride?.matchedJourney));
  const walks = useRide(isWalking);
  if (stage === 'COMPLETED') {
    return (
      <View style={styles.card}>
        <Head
          eyebrow="VIAJE COMPLETADO"
          title="Llegaste"
          text="El viaje quedó guardado en tu historial."
        />
        <Completion onLeave={planner.actions.returnToTravelMap} />
      </View>
    );
  }
  if (!isMatched) return null;
  if (isAboardStage(stage)) return <Trip />;
  return walks ? <Walk /> : <Pickup />;
}

/**
 * The map shows the walking route, so this card only says which vehicle to look for, and what to
 * pay.
 */
function Walk() {
  const { styles, colors } = useThemed(sheet);
  const { requestCancelRide } = useRideActions();
  const { plate, model, color } = useRide(({ ride }) => vehicleOf(ride));
  const isDemo = useRide(({ ride }) => ride?.demo === true);
  return (
    <View style={[styles.card, styles.narrow]}>
      <IdentityStrip
        label="Ver identificación de tu Kelto"
        title={plate || 'Identificación pendiente'}
        text={[model, color].filter(Boolean).join(' · ')}
      >
        <CallButton />
        <IconButton
          icon="close"
          label="Cancelar viaje"
          color={colors.danger}
          onPress={requestCancelRide}
        />
      </IdentityStrip>
      {!isDemo && <PaymentCard compact />}
    </View>
  );
}

function Pickup() {
  const { styles } = useThemed(sheet);
  const head = useRide(pickupHead);
  const guide = useRide(meetingGuide);
  const isPlaced = useRide(({ ride }) => meetingPointOf(ride) !== null);
  return (
    <View style={styles.card}>
      <Head {...head} />
      <Identity />
      <PaymentCard />
      {isPlaced && (
        <Row
          icon="walk"
          label="PUNTO KELTO RECOMENDADO"
          title={guide.title}
          text={guide.text}
          hint="Tu Kelto pasa por este punto dentro de su trayectoria; no necesita desviarse hasta tu ubicación exacta."
        />
      )}
      <Cancel />
    </View>
  );
}

function Trip() {
  const { styles, colors } = useThemed(sheet);
  const head = useRide(tripHead);
  const { isDirect, ...row } = useRide(dropoffRow);
  return (
    <View style={styles.card}>
      <KeltoBrandMark size={26} color={colors.blueText} />
      <Head {...head} />
      <Row icon={isDirect ? 'flag' : 'walk'} {...row} />
      <Identity compact />
      <PaymentCard compact />
      <Aboard confirmsFirst />
    </View>
  );
}

function Identity({ compact }: { compact?: boolean }) {
  const { styles } = useThemed(sheet);
  const journey = useRide(({ ride }) => ride?.matchedJourney);
  return (
    <View style={styles.identity}>
      <View style={styles.vehicle}>
        <RideVehicleIdentity compact={compact} unit={journey?.unit} driver={journey?.driver} />
      </View>
      <View style={styles.buttons}>
        <CallButton />
        <FavoriteButton />
      </View>
    </View>
  );
}

function Head({ eyebrow, title, text, minutes = null }: CardHead) {
  const { styles } = useThemed(sheet);
  return (
    <View style={styles.row}>
      <View style={styles.words}>
        <Text style={styles.eyebrow}>{eyebrow}</Text>
        <Text accessibilityRole="header" style={styles.title}>
          {title}
        </Text>
        <Text style={styles.text}>{text}</Text>
      </View>
      {minutes !== null && (
        <View style={styles.minutes}>
          <Text style={styles.number}>{minutes || '—'}</Text>
          <Text style={styles.text}>min</Text>
        </View>
      )}
    </View>
  );
}

interface RowProps {
  icon: IconName;
  label: string;
  title: string;
  text: string;
  hint?: string;
}

function Row({ icon, label, title, text, hint }: RowProps) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View style={[styles.row, styles.place]}>
      <Icon name={icon} size={20} color={colors.blueText} />
      <View style={styles.words}>
        <Text style={styles.eyebrow}>{label}</Text>
        <Text style={styles.strong}>{title}</Text>
        <Text style={styles.text}>{text}</Text>
        {!!hint && <Text style={styles.text}>{hint}</Text>}
      </View>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: {
    ...bordered(c),
    gap: 11,
    padding: 13,
    borderRadius: radius.xl,
  },
  narrow: { gap: 2, padding: 7 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 11 },
  identity: { flexDirection: 'row', gap: 8 },
  vehicle: { flex: 1, minWidth: 0 },
  buttons: { gap: 8 },
  place: { padding: 11, borderRadius: radius.md, backgroundColor: c.surfaceAlt },
  words: { flex: 1, minWidth: 0, gap: 2 },
  eyebrow: { ...texts.eyebrow, color: c.muted },
  title: { ...texts.section, color: c.text },
  strong: { ...texts.strong, color: c.text },
  text: { ...texts.note, color: c.muted },
  minutes: {
    minWidth: 52,
    alignItems: 'center',
    padding: 7,
    borderRadius: radius.md,
    backgroundColor: c.sky,
  },
  number: { fontFamily: fonts.black, fontSize: 20, color: c.text },
}));
