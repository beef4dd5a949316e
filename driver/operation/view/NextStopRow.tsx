import { Text, View } from 'react-native';

import { createThemedStyleSheet, useThemed } from '@/core/theme/driverTheme';
import { Icon } from '@/core/ui/Icon';
import { ProfileAvatar } from '@/core/ui/ProfileAvatar';
import { texts } from '@/core/ui/texts';
import { codeOf } from '@/domain/tripPayment';
import { activePassengers } from '@/driver/journey/figures';
import { paid, withRiders } from '@/driver/journey/passengers';
import { keltoPaymentShort, paymentState } from '@/driver/journey/paymentTexts';
import { useTones } from '@/driver/kit/useTones';

import { minutesToNextStop, nextStopMeters, proximityOf } from '../gate';
import { DockAction, DockRow } from './DockRow';
import { isReady, useActions, useOperation } from './operationContext';

export function NextStopRow() {
  const { styles, colors } = useThemed(sheet);
  const tones = useTones();
  const stop = useOperation(({ journey }) => journey?.nextStop ?? null);
  const avatar = useOperation(
    (state) =>
      activePassengers(state).find(({ requestId }) => requestId === stop?.requestId)
        ?.passengerAvatarUrl ?? null,
  );
  const proximity = useOperation((state) => proximityOf(nextStopMeters(state)));
  const minutes = useOperation(minutesToNextStop);
  if (!stop) return null;

  const near = { 'EN EL PUNTO': tones.good, 'MUY CERCA': tones.attention, 'EN CAMINO': tones.info };
  const { type, riders } = stop;
  const name = stop.passengerName || 'pasajero';
  // A group's first name is enough here. There may be no room for its number after a long name.
  const party = riders > 1 ? withRiders(firstWord(name), riders) : name;
  return (
    <DockRow
      picture={<ProfileAvatar name={stop.passengerName} uri={avatar} size={42} />}
      kicker={proximity ?? 'EN RUTA'}
      kickerColor={proximity ? near[proximity] : tones.info}
      title={type === 'DROPOFF' ? `Deja a ${name}` : `Recoge a ${party}`}
      meta={minutes === null ? stop.label : `${stop.label}\u00a0·\u00a0~${minutes}\u00a0min`}
      action={<StopButton />}
    >
      <View style={styles.payment}>
        <Icon name="wallet" size={16} color={colors.muted} />
        <Text numberOfLines={2} maxFontSizeMultiplier={1.2} style={styles.amount}>
          {keltoPaymentShort(stop).replace('Bs. ', 'Bs.\u00a0')}
        </Text>
      </View>
      <Text
        numberOfLines={2}
        maxFontSizeMultiplier={1.2}
        style={[styles.status, paid(stop) && { color: tones.good }]}
      >
        {paymentState(stop)}
      </Text>
    </DockRow>
  );
}

const firstWord = (name: string) => name.trim().split(/\s+/)[0] ?? name;

function StopButton() {
  const { arriveNextStop, completeNextStop, openWait } = useActions();
  const step = useOperation(({ journey }) => {
    if (codeOf(journey?.nextStop?.status) !== 'ARRIVED') return 'arrive';
    return journey?.nextStop?.type === 'PICKUP' ? 'board' : 'leave';
  });
  const ready = useOperation(isReady);
  const busy = useOperation((state) => state.busy);
  const { word, icon, onPress } = {
    arrive: { word: 'Llegué', icon: 'location', onPress: arriveNextStop } as const,
    board: { word: 'Se montó', icon: 'time', onPress: openWait } as const,
    leave: { word: 'Bajó', icon: 'checkmark-circle', onPress: completeNextStop } as const,
  }[step];
  return <DockAction word={word} icon={icon} busy={busy} disabled={!ready} onPress={onPress} />;
}

const sheet = createThemedStyleSheet((c) => ({
  payment: { flexDirection: 'row', alignItems: 'center', gap: 5 },
  amount: { ...texts.label, flexShrink: 1, fontSize: 14, color: c.text },
  status: { ...texts.label, color: c.muted },
}));
