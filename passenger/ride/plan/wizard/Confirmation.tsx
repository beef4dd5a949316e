import type { ReactNode } from 'react';
import { Text, View } from 'react-native';

import { createThemedStyleSheet, fonts, useThemed } from '@/core/theme/passengerTheme';
import { displayedNumber } from '@/core/tools/rows';
import { bordered } from '@/core/ui/bordered';
import { Icon, type IconName } from '@/core/ui/Icon';
import { Press } from '@/core/ui/Press';
import { isInBolivars, type PaymentMethod } from '@/domain/tripPayment';

import { paymentMethodLabel } from '../../money';
import { usePlan, usePlanActions } from '../plannerContext';
import { fareFigures, isKeltosTreat, pickupModeOf } from '../quoteFigures';
import { quoteOptions } from '../quoteWays';
import type { PlanState } from '../state';
import { Note } from './Note';
import { paymentNote, rateText, seatsText, surchargeText } from './texts';

const DETOUR_METERS = 15;

/** Sums up the request before it is sent. The total is shown next to the button. */
export function Confirmation() {
  const note = usePlan((state) =>
    paymentNote(state, 'DEMO · Esta prueba no cobra ni reserva puestos reales.'),
  );
  return (
    <>
      <RideCard />
      <PaymentCard />
      <Breakdown />
      <Note icon="shield-checkmark-outline">{note}</Note>
    </>
  );
}

interface HeadProps {
  eyebrow: string;
  title: string;
  line?: string;
  icon?: IconName;
  onEdit: () => void;
  editLabel: string;
}

function Head({ eyebrow, title, line, icon, onEdit, editLabel }: HeadProps) {
  const { styles, colors } = useThemed(sheet);
  return (
    <View style={styles.row}>
      {icon && <Icon name={icon} size={20} color={colors.blueText} />}
      <View style={styles.words}>
        <Text style={styles.eyebrow}>{eyebrow}</Text>
        <Text style={styles.title}>{title}</Text>
        {!!line && <Text style={styles.text}>{line}</Text>}
      </View>
      <Press accessibilityLabel={editLabel} onPress={onEdit} style={styles.edit}>
        <Icon name="pencil" size={13} color={colors.blueText} />
        <Text style={styles.editWord}>Editar</Text>
      </Press>
    </View>
  );
}

function pickupText(state: PlanState): string {
  const { quote } = state;
  if (pickupModeOf(state) === 'WALK_TO_PICKUP') {
    return `Sobre el trayecto · ${quote?.pickupWalkMinutes ?? 0} min a pie`;
  }
  const detour = displayedNumber(quote?.pickupDetourMeters) ?? 0;
  return detour > DETOUR_METERS ? 'Kelto se desvía hasta ti' : 'En tu salida';
}

function dropoffText(state: PlanState): string {
  if (state.params.quickFlexible) return 'Indica tu parada al conductor';
  if (state.arrivalMode === 'DIRECT') return 'En tu destino';
  // The trayecto may end kilometres before the destination.
  const minutes = displayedNumber(quoteOptions(state).corridor?.walkDurationMinutes);
  return `En un punto seguro del trayecto${minutes ? ` · ${minutes} min a pie` : ''}`;
}

function RideCard() {
  const { styles, colors } = useThemed(sheet);
  const { goToStep } = usePlanActions();
  const isPrivate = usePlan(({ rideType }) => rideType === 'PRIVATE');
  const isDirect = usePlan((state) => state.isDirect);
  const partySize = usePlan((state) => state.partySize);
  const pickup = usePlan(pickupText);
  const dropoff = usePlan(dropoffText);
  const shared = isDirect ? 'Puestos solicitados' : 'Puestos reservados';
  return (
    <View style={styles.card}>
      <Head
        eyebrow="TU VIAJE"
        title={isPrivate ? 'Kelto Privado' : 'Viaje compartido'}
        editLabel="Editar viaje"
        onEdit={() => goToStep(2)}
      />
      <View style={styles.row}>
        <Icon name={isPrivate ? 'car-sport' : 'people'} size={18} color={colors.muted} />
        <Text style={[styles.text, styles.words]}>{isPrivate ? 'Vehículo reservado' : shared}</Text>
        <Text style={styles.value}>{seatsText(partySize, isPrivate ? 'persona' : 'puesto')}</Text>
      </View>
      <View style={styles.row}>
        <View style={styles.rail}>
          <View style={[styles.dot, { backgroundColor: colors.blueText }]} />
          <View style={styles.way} />
          <View style={[styles.dot, { backgroundColor: colors.green }]} />
        </View>
        <View style={[styles.words, styles.stops]}>
          <Stop name="TE RECOGEMOS" place={pickup} />
          <Stop name="TE BAJAS" place={dropoff} />
        </View>
      </View>
    </View>
  );
}

function Stop({ name, place }: { name: string; place: string }) {
  const { styles } = useThemed(sheet);
  return (
    <View>
      <Text style={styles.eyebrow}>{name}</Text>
      <Text style={styles.stop}>{place}</Text>
    </View>
  );
}

function paymentLine(state: PlanState): string {
  const { paymentMethod } = state;
  const { rate } = fareFigures(state);
  if (isInBolivars(paymentMethod) && rate !== null) return rateText(rate);
  if (isKeltosTreat(paymentMethod, state)) return 'Viaje gratis · lo paga Kelto';
  return paymentMethod ? PAYMENT_LINES[paymentMethod] : CHOSEN;
}

const CHOSEN = 'Método seleccionado';
const PAYMENT_LINES: Record<PaymentMethod, string> = {
  USD_CASH: 'Pago en USD en efectivo',
  USDT: 'Pago en USDT',
  KELTO_BALANCE: 'Saldo reservado · se aplica al abordar',
  // Shown only while there is no exchange rate to show.
  PAGO_MOVIL: CHOSEN,
  CASH: CHOSEN,
};

function PaymentCard() {
  const { styles } = useThemed(sheet);
  const { goToStep } = usePlanActions();
  const method = usePlan(({ paymentMethod }) => paymentMethodLabel(paymentMethod));
  const line = usePlan(paymentLine);
  return (
    <View style={styles.card}>
      <Head
        icon="card-outline"
        eyebrow="FORMA DE PAGO"
        title={method}
        line={line}
        editLabel="Editar forma de pago"
        onEdit={() => goToStep(3)}
      />
    </View>
  );
}

function Breakdown() {
  const { styles } = useThemed(sheet);
  const figures = usePlan(fareFigures);
  const isAimed = usePlan(({ params }) => params.quickUnitId !== '');
  const flatSeats = usePlan(({ params, quote, partySize }) =>
    params.quickUnitId && quote?.quote?.pricingVersion?.startsWith('KELTO_FLAT_V25_')
      ? partySize
      : 0,
  );
  const { fare, part, pickupExtra, dropoffExtra, otherExtra, directExtra } = figures;
  if (!fare) return null;
  const surcharge = surchargeText(figures, 'incluido en el trayecto');
  return (
    <View style={styles.card}>
      <Text style={styles.eyebrow}>DESGLOSE DEL VIAJE</Text>
      {!!surcharge && <Text style={styles.text}>{surcharge}</Text>}
      <Line
        name={flatSeats ? `Tarifa plana · ${seatsText(flatSeats)}` : 'Viaje sobre el trayecto'}
        value={part(fare.corridorUsd)}
      />
      {(isAimed || pickupExtra > 0) && (
        <Line name="Desvío de recogida" value={`+${part(pickupExtra)}`} />
      )}
      {(isAimed || dropoffExtra > 0) && (
        <Line name="Desvío hasta el destino" value={`+${part(dropoffExtra)}`} />
      )}
      {otherExtra > 0 && (
        <Line name="Otros desvíos de la cotización" value={`+${part(otherExtra)}`} />
      )}
      {directExtra === 0 && <Text style={styles.text}>Sin cargos adicionales por desvíos.</Text>}
    </View>
  );
}

function Line({ name, value }: { name: string; value: ReactNode }) {
  const { styles } = useThemed(sheet);
  return (
    <View style={styles.row}>
      <Text style={[styles.text, styles.words]}>{name}</Text>
      <Text style={styles.value}>{value}</Text>
    </View>
  );
}

const sheet = createThemedStyleSheet((c) => ({
  card: {
    ...bordered(c),
    gap: 8,
    padding: 11,
    borderRadius: 14,
  },
  row: { flexDirection: 'row', alignItems: 'center', gap: 9 },
  words: { flex: 1, minWidth: 0 },
  stops: { gap: 6 },
  eyebrow: { fontFamily: fonts.black, fontSize: 10, letterSpacing: 1, color: c.muted },
  title: { fontFamily: fonts.black, fontSize: 15, color: c.text },
  text: { fontFamily: fonts.medium, fontSize: 12, lineHeight: 16, color: c.muted },
  value: { fontFamily: fonts.black, fontSize: 13, color: c.text },
  stop: { fontFamily: fonts.bold, fontSize: 13, lineHeight: 17, color: c.text },
  edit: { flexDirection: 'row', alignItems: 'center', gap: 4, minHeight: 44, paddingLeft: 8 },
  editWord: { fontFamily: fonts.bold, fontSize: 12, color: c.blueText },
  rail: { alignItems: 'center', alignSelf: 'stretch', paddingVertical: 6 },
  dot: { width: 9, height: 9, borderRadius: 5 },
  way: { flex: 1, width: 2, backgroundColor: c.line },
}));
