import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, radius, useThemed } from '@/core/theme/passengerTheme';
import { Icon, type IconName } from '@/core/ui/Icon';
import { texts } from '@/core/ui/texts';

import { isWalking, rideStage } from '../live/figures';
import { useRide } from '../live/rideContext';
import { DriverStrip } from '../live/view/DriverStrip';
import { Aboard, Cancel, Completion } from '../live/view/LiveRideView';
import { PaymentLine } from '../live/view/PaymentLine';
import type { Planner } from '../plan/planner';
import { meetingPointOf } from '../rideFacts';
import { isAboardStage } from '../stage';
import { type CardHead, dropoffRow, meetingGuide, pickupHead, tripHead } from './rideCardTexts';
import { RideVehicleIdentity } from './RideVehicleIdentity';

/**
 * A ride under the planner's map: the live view needs to know where the passenger started, and some rides
 * don't tell it.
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
  return (
    <View style={styles.card}>
      {isAboardStage(stage) ? <Trip /> : walks ? null : <Pickup />}
      <DriverStrip />
      <PaymentLine />
      {isAboardStage(stage) ? <Aboard /> : <Cancel />}
    </View>
  );
}

function Pickup() {
  const head = useRide(pickupHead);
  const guide = useRide(meetingGuide);
  const journey = useRide(({ ride }) => ride?.matchedJourney);
  const isPlaced = useRide(({ ride }) => meetingPointOf(ride) !== null);
  return (
    <>
      <Head {...head} />
      <RideVehicleIdentity unit={journey?.unit} driver={journey?.driver} />
      {isPlaced && (
        <Row
          icon="walk"
          label="PUNTO KELTO RECOMENDADO"
          title={guide.title}
          text={guide.text}
          hint="Tu Kelto pasa por este punto dentro de su trayectoria; no necesita desviarse hasta tu ubicación exacta."
        />
      )}
    </>
  );
}

function Trip() {
  const head = useRide(tripHead);
  const { isDirect, ...row } = useRide(dropoffRow);
  const journey = useRide(({ ride }) => ride?.matchedJourney);
  return (
    <>
      <Head {...head} />
      <Row icon={isDirect ? 'flag' : 'walk'} {...row} />
      <RideVehicleIdentity compact unit={journey?.unit} driver={journey?.driver} />
    </>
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
    gap: 11,
    padding: 13,
    borderRadius: radius.xl,
    borderWidth: 1,
    borderColor: c.line,
    backgroundColor: c.surface,
  },
  row: { flexDirection: 'row', alignItems: 'center', gap: 11 },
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
