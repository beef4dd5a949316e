import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';

import { RideChoices } from '../../kit/RideChoices';
import { RideSeatSelector } from '../../kit/RideSeatSelector';
import { RideSection } from '../../kit/RideSection';
import { RideComfortSelector, RideTypeSelector } from '../../kit/selectors';
import { usePlan, usePlanActions } from '../plannerContext';
import { isExclusive, isQuickDock, matchedQuote } from '../quoteFigures';
import { optionLabel, quoteOptions, smartDestination } from '../quoteWays';
import type { PlanState } from '../state';
import { PickupSection, TrackPickup } from './Pickup';

/** The choices for the ride. Each of them can change the price. */
export function Options() {
  const isAimed = usePlan(({ params }) => params.quickUnitId !== '');
  const isOnTrack = usePlan((state) => isQuickDock(state) && !isExclusive(state));
  return (
    <>
      {!isAimed && <TypeAndComfort />}
      <Seats number={isAimed ? 1 : 2} />
      {isOnTrack ? <TrackPickup /> : <PickupSection number={isAimed ? 2 : 3} />}
      <Dropoff number={isAimed ? 3 : 4} />
      <Availability />
    </>
  );
}

function TypeAndComfort() {
  const { chooseRideType, chooseComfort } = usePlanActions();
  const rideType = usePlan((state) => state.rideType);
  const comfort = usePlan((state) => state.comfort);
  return (
    <>
      <RideSection
        number={1}
        title="¿Cómo quieres viajar?"
        detail="Elige si compartes el Kelto o lo reservas completo."
      >
        <RideTypeSelector value={rideType} onChange={chooseRideType} />
      </RideSection>
      <RideSection
        icon="snow-outline"
        title="¿Con aire acondicionado?"
        detail="El confort tiene tarifa propia. «Cualquiera» conserva el precio económico y no garantiza aire."
      >
        <RideComfortSelector value={comfort} onChange={chooseComfort} />
      </RideSection>
    </>
  );
}

function Seats({ number }: { number: number }) {
  const { chooseSeats } = usePlanActions();
  const isPrivate = usePlan(({ rideType }) => rideType === 'PRIVATE');
  const partySize = usePlan((state) => state.partySize);
  const isQuick = usePlan(isQuickDock);
  const free = usePlan(({ params, quote }) =>
    params.quickUnitId ? quote?.selectedVehicle?.unit.availableSeats : undefined,
  );
  const shared = isQuick ? undefined : 'El precio se calcula según los puestos reservados.';
  return (
    <RideSection
      number={number}
      title={isPrivate ? '¿Cuántas personas van?' : '¿Cuántos puestos necesitas?'}
      detail={isPrivate ? 'El precio del privado no cambia por cantidad de personas.' : shared}
    >
      <RideSeatSelector
        value={partySize}
        onChange={chooseSeats}
        privateRide={isPrivate}
        availableSeats={free}
      />
    </RideSection>
  );
}

const dropoffLabels = (state: PlanState) => {
  const { corridor, direct } = quoteOptions(state);
  if (state.isQuoting || !matchedQuote(state)) return ['Verificando…', 'Verificando…'] as const;
  return [optionLabel(corridor, true), optionLabel(direct, false)] as const;
};

function Dropoff({ number }: { number: number }) {
  const { styles, colors } = useThemed(sheet);
  const { chooseArrival } = usePlanActions();
  const kind = usePlan(dropoffKind);
  const arrivalMode = usePlan((state) => state.arrivalMode);
  const destination = usePlan((state) => state.destination?.label ?? '');
  const [onTrack, atPlace] = usePlan(dropoffLabels);
  if (kind === 'free') return <FreeDropoff />;
  if (kind === 'fixed') {
    return (
      <View style={styles.row}>
        <Icon name="location-outline" size={18} color={colors.green} />
        <Text style={styles.text}>{`Bajada en ${destination} · Desvío según cotización.`}</Text>
      </View>
    );
  }
  if (kind === 'onTrack') {
    return (
      <View style={styles.box}>
        <Text style={styles.title}>Bajada sobre el trayecto</Text>
        <Text style={styles.text}>Tu destino no requiere desvío. Sin recargo de bajada.</Text>
      </View>
    );
  }
  return (
    <RideSection
      number={number}
      title="¿Dónde quieres bajarte?"
      detail="Elige una bajada conveniente o pide que te dejemos en tu destino."
    >
      <RideChoices
        variant="pickup"
        value={arrivalMode}
        onChange={chooseArrival}
        items={[
          { id: 'CORRIDOR', label: 'Sobre el trayecto', icon: 'walk', detail: onTrack },
          { id: 'DIRECT', label: 'En mi destino', icon: 'home-outline', detail: atPlace },
        ]}
      />
    </RideSection>
  );
}

function dropoffKind(state: PlanState) {
  if (state.params.quickFlexible) return 'free';
  if (state.isDirect) return 'fixed';
  const isAimed = state.params.quickUnitId !== '';
  const isOn = smartDestination(matchedQuote(state)).status === 'on';
  return !isAimed && state.arrivalMode === 'CORRIDOR' && isOn ? 'onTrack' : 'choice';
}

function FreeDropoff() {
  const { styles, colors } = useThemed(sheet);
  const { customizeQuickDestination } = usePlanActions();
  const isQuick = usePlan(isQuickDock);
  const isRequesting = usePlan((state) => state.isRequesting);
  return (
    <View style={styles.row}>
      <Icon name="checkmark-circle" size={18} color={colors.green} />
      <Text style={styles.text}>Bajada libre en el trayecto. Sin recargo.</Text>
      {isQuick && (
        <Press
          accessibilityLabel="Personalizar destino"
          disabled={isRequesting}
          onPress={customizeQuickDestination}
          style={styles.change}
        >
          <Icon name="pencil" size={13} color={colors.blueText} />
          <Text style={styles.changeWord}>Cambiar</Text>
        </Press>
      )}
    </View>
  );
}

function Availability() {
  const { styles } = useThemed(sheet);
  const text = usePlan((state) => {
    const quote = matchedQuote(state);
    const name = isQuickDock(state) ? '' : (quote?.compatibleRoute?.name ?? '');
    const status = quote?.availabilityStatus ?? '';
    const isMissing = status === 'NO_LIVE_UNITS' || status === 'WAITING_COMPATIBLE_UNIT';
    return [
      name && `Trayecto: ${name}.`,
      isMissing && 'Sin unidad compatible confirmada ahora.',
      isMissing && (quote?.available ? 'Puedes buscar o programar.' : 'Puedes programar.'),
    ]
      .filter(Boolean)
      .join(' ');
  });
  return text ? <Text style={styles.note}>{text}</Text> : null;
}

const sheet = createThemedStyleSheet((c) => ({
  row: {
    ...bordered(c),
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: 48,
    paddingHorizontal: 10,
    borderRadius: 14,
  },
  box: { gap: 2, padding: 11, borderRadius: 14, backgroundColor: c.successSoft },
  title: { fontFamily: fonts.black, fontSize: 13, color: c.text },
  text: { flex: 1, fontFamily: fonts.medium, fontSize: 12, lineHeight: 16, color: c.text },
  change: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    minHeight: 44,
    paddingHorizontal: 8,
  },
  changeWord: { fontFamily: fonts.bold, fontSize: 12, color: c.blueText },
  note: { fontFamily: fonts.medium, fontSize: 11.5, lineHeight: 16, color: c.muted },
}));
