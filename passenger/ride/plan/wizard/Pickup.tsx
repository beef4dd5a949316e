import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { displayedNumber } from '@/core/tools/rows';
import { bordered } from '@/core/ui/bordered';
import { Icon } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';

import { RideChoices } from '../../kit/RideChoices';
import { RideSection } from '../../kit/RideSection';
import { usePlan, usePlanActions } from '../plannerContext';
import {
  isExclusive,
  isQuoteCurrent,
  isQuoteValid,
  matchedQuote,
  pickupModeOf,
} from '../quoteFigures';
import { optionLabel, quoteOptions } from '../quoteWays';
import type { PlanState } from '../state';
import { MeetingMap } from './MeetingMap';

const OFF_TRACK_METERS = 25;

const minutesToMeeting = (state: PlanState) => {
  const eta = displayedNumber(quoteOptions(state).walk?.vehicleEtaMinutes);
  return eta === null ? null : Math.ceil(eta);
};

/**
 * The pickup for passengers who don't take the whole vehicle. It is always on the trayecto, so this
 * only shows where.
 */
export function TrackPickup() {
  const { styles, colors } = useThemed(sheet);
  const { toggleMeetingMap } = usePlanActions();
  const isOpen = usePlan(({ meetingMapIsOpen }) => meetingMapIsOpen);
  const hasPlace = usePlan((state) => quoteOptions(state).meetingPoint !== null);
  const line = usePlan((state) =>
    matchedQuote(state)
      ? optionLabel(quoteOptions(state).walk, true)
      : 'Verificando punto de encuentro…',
  );
  const minutes = usePlan((state) => (isQuoteValid(state) ? minutesToMeeting(state) : null));
  return (
    <View style={styles.card}>
      <View style={styles.row}>
        <Icon name="walk" size={20} color={colors.blueText} />
        <View style={styles.words}>
          <Text style={styles.title}>Recogida en el trayecto</Text>
          <Text style={styles.text}>{line}</Text>
          {minutes !== null && (
            <Text style={styles.strong}>{`KELTO llega en ${minutes} min aprox.`}</Text>
          )}
          {hasPlace && (
            <Press onPress={toggleMeetingMap} style={[styles.link, styles.last]}>
              <Text style={styles.linkWord}>
                {isOpen ? 'Ocultar mapa' : 'Ver punto de recogida'}
              </Text>
            </Press>
          )}
        </View>
      </View>
      {hasPlace && isOpen && <MeetingMap height={130} />}
    </View>
  );
}

function pickupDetail(state: PlanState): string {
  const { quote, params, isQuoting } = state;
  if (!isExclusive(state)) {
    return 'Acércate al punto de recogida. El desvío solo está disponible con cuatro puestos o viaje privado.';
  }
  if (params.quickUnitId && quote?.pickupChoiceRequired) {
    return (displayedNumber(quote.pickupAccessMeters) ?? 0) > OFF_TRACK_METERS
      ? 'Estás fuera del trayecto. Puedes caminar o reservar el vehículo completo para recogida directa.'
      : 'Tu recogida requiere un punto de encuentro o un pequeño desvío. Elige cómo quieres que te recojamos.';
  }
  if (isQuoting) return 'Verificando los puntos de recogida…';
  if (!isQuoteCurrent(state)) return 'Cotización pendiente. Reintenta o modifica los puntos.';
  return quote?.coverageAvailable === false
    ? 'No encontramos un trayecto compatible con estos puntos.'
    : 'Elige un punto de encuentro o recogida directa según la cotización.';
}

const pickupLabels = (state: PlanState) => {
  const { walk, detour } = quoteOptions(state);
  const pending = state.isQuoting
    ? 'Verificando…'
    : isQuoteCurrent(state)
      ? ''
      : 'Selecciona para cotizar';
  return [
    pending || optionLabel(walk, true),
    isExclusive(state)
      ? pending || optionLabel(detour, false)
      : 'Reserva los 4 puestos o un viaje privado',
  ] as const;
};

export function PickupSection({ number }: { number: number }) {
  const { choosePickup } = usePlanActions();
  const mayDetour = usePlan(isExclusive);
  const detail = usePlan(pickupDetail);
  const mode = usePlan(pickupModeOf);
  const [onFoot, atDoor] = usePlan(pickupLabels);
  return (
    <RideSection number={number} title="¿Cómo quieres que te recojamos?" detail={detail}>
      <RideChoices
        variant="pickup"
        value={mode}
        onChange={choosePickup}
        items={[
          { id: 'WALK_TO_PICKUP', label: 'Voy al trayecto', icon: 'walk', detail: onFoot },
          {
            id: 'AUTO_DETOUR',
            label: 'Kelto viene por mí',
            icon: mayDetour ? 'car-sport' : 'lock-closed',
            detail: atDoor,
            disabled: !mayDetour,
          },
        ]}
      />
      <MeetingPoint />
    </RideSection>
  );
}

function MeetingPoint() {
  const { styles, colors } = useThemed(sheet);
  const { toggleMeetingMap } = usePlanActions();
  const isOpen = usePlan(({ meetingMapIsOpen }) => meetingMapIsOpen);
  const hasPlace = usePlan((state) => quoteOptions(state).meetingPoint !== null);
  const label = usePlan((state) => quoteOptions(state).walk?.meetingPoint?.label);
  const minutes = usePlan(minutesToMeeting);
  const isFetched = usePlan((state) => pickupModeOf(state) === 'AUTO_DETOUR');
  if (!hasPlace) return null;
  const arrival = (
    <Text style={styles.text}>
      {minutes === null
        ? 'Punto disponible. Buscaremos un vehículo compatible al confirmar.'
        : `Llegada estimada: ${minutes} min. Sujeta a asignación.`}
    </Text>
  );
  // The vehicle comes to the door, so don't send the passenger to the trayecto.
  if (isFetched) return arrival;
  return (
    <View style={styles.place}>
      {arrival}
      <Press onPress={toggleMeetingMap} style={styles.link}>
        <Icon name="map-outline" size={16} color={colors.blueText} />
        <Text style={styles.linkWord}>
          {isOpen ? 'Ocultar punto de encuentro' : 'Ver punto de encuentro en el mapa'}
        </Text>
      </Press>
      {isOpen && <MeetingMap height={190} />}
      <Text style={styles.text}>
        {`${label || 'Punto de encuentro'} · Espera la asignación y verifica que el lugar sea seguro antes de caminar.`}
      </Text>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: {
    ...bordered(c),
    gap: 6,
    padding: 10,
    borderRadius: 14,
  },
  row: { flexDirection: 'row', gap: 9 },
  words: { flex: 1, minWidth: 0, gap: 1 },
  title: { fontFamily: fonts.black, fontSize: 13, color: c.text },
  text: { fontFamily: fonts.medium, fontSize: 11.5, lineHeight: 16, color: c.muted },
  strong: { fontFamily: fonts.bold, fontSize: 12, color: c.text },
  link: { flexDirection: 'row', alignItems: 'center', gap: 6, minHeight: 44 },
  // Reaches down to the card's edge, so that there is as much space below the word as above it.
  last: { marginBottom: -10 },
  linkWord: { fontFamily: fonts.bold, fontSize: 12, color: c.blueText },
  place: { gap: 4 },
}));
